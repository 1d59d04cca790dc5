import type { Area, VideoLayout } from './video_layout.ts';

const PLACE = `
attribute vec2 corner;
uniform vec4 colors, alpha;
varying vec2 inColors, inAlpha;
void main() {
  inColors = colors.xy + corner * colors.zw;
  inAlpha = alpha.xy + corner * alpha.zw;
  gl_Position = vec4(corner.x * 2.0 - 1.0, 1.0 - corner.y * 2.0, 0.0, 1.0);
}`;

const PAINT = `
precision mediump float;
uniform sampler2D video;
varying vec2 inColors, inAlpha;
void main() {
  float seen = texture2D(video, inAlpha).r;
  gl_FragColor = vec4(texture2D(video, inColors).rgb * seen, seen);
}`;

/** Puts the two pictures of a video together. */
export class VideoDrawing {
  private readonly gl: WebGLRenderingContext;
  private readonly program: WebGLProgram;

  constructor(private readonly canvas: OffscreenCanvas) {
    const gl = canvas.getContext('webgl', { antialias: false, depth: false });
    if (!gl) throw new Error('no drawing of videos here');
    this.gl = gl;
    this.program = gl.createProgram() as WebGLProgram;
    for (const [type, source] of [
      [gl.VERTEX_SHADER, PLACE],
      [gl.FRAGMENT_SHADER, PAINT],
    ] as const) {
      const shader = gl.createShader(type) as WebGLShader;
      gl.shaderSource(shader, source);
      gl.compileShader(shader);
      gl.attachShader(this.program, shader);
    }
    gl.linkProgram(this.program);
    // biome-ignore lint/correctness/useHookAtTopLevel: not a hook
    gl.useProgram(this.program);
    gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer());
    gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([0, 0, 1, 0, 0, 1, 1, 1]), gl.STATIC_DRAW);
    gl.enableVertexAttribArray(0);
    gl.vertexAttribPointer(gl.getAttribLocation(this.program, 'corner'), 2, gl.FLOAT, false, 0, 0);
    gl.bindTexture(gl.TEXTURE_2D, gl.createTexture());
    for (const edge of [gl.TEXTURE_WRAP_S, gl.TEXTURE_WRAP_T]) {
      gl.texParameteri(gl.TEXTURE_2D, edge, gl.CLAMP_TO_EDGE);
    }
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR);
  }

  draw(frame: VideoFrame, { colors, alpha }: VideoLayout): void {
    const { gl, canvas } = this;
    const place = (name: string, area: Area) =>
      gl.uniform4f(gl.getUniformLocation(this.program, name), ...area);
    gl.viewport(0, 0, canvas.width, canvas.height);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, frame);
    place('colors', colors);
    place('alpha', alpha);
    gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4);
  }

  release(): void {
    this.gl.getExtension('WEBGL_lose_context')?.loseContext(); // a browser has room for few at a time
  }
}
