import { Scope } from '#core/scope.ts';

interface Point {
  readonly x: number;
  readonly y: number;
}

interface ZoomOptions {
  readonly minScale?: number;
  readonly maxScale?: number;
  /** The picture's size, of which only the proportions matter. */
  readonly picture: { readonly width: number; readonly height: number };
  readonly fit?: 'contain' | 'cover';
}

/** How far a pinch may exceed the limits until the fingers are lifted. */
const MIN_OVERSHOOT = 0.8;
const MAX_OVERSHOOT = 1.2;
/** A picture released in motion glides on by the distance it would cover in this time. */
const GLIDE_MS = 180;

const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));

/** Zooms and moves a picture inside a frame, with fingers or a mouse and its wheel. */
export class ImageZoom {
  private readonly scope = new Scope();
  private readonly fingers = new Map<number, Point>();
  private scale = 1;
  /** From the centre of the frame to the centre of the picture. */
  private offset: Point = { x: 0, y: 0 };
  /** In pixels per millisecond. */
  private speed: Point = { x: 0, y: 0 };
  private lastMove = 0;
  /** The result of `fit` at the frame's last size. */
  private fitted = 0;
  private readonly minScale: number;
  private readonly maxScale: number;

  constructor(
    private readonly frame: HTMLElement,
    private readonly picture: HTMLElement,
    private readonly options: ZoomOptions,
  ) {
    this.minScale = options.minScale ?? 0.8;
    this.maxScale = options.maxScale ?? 4;
    const { signal } = this.scope;
    frame.addEventListener('pointerdown', (event) => this.grip(event), { signal });
    frame.addEventListener('pointermove', (event) => this.move(event), { signal });
    for (const type of ['pointerup', 'pointercancel', 'pointerleave'] as const) {
      frame.addEventListener(type, (event) => this.letGo(event), { signal });
    }
    frame.addEventListener('wheel', (event) => this.turnWheel(event), { signal, passive: false });
    const sizes = new ResizeObserver(() => this.followFrame());
    sizes.observe(frame);
    this.scope.own(() => sizes.disconnect());
  }

  reset(): void {
    this.scale = 1;
    this.offset = { x: 0, y: 0 };
    this.draw(true);
  }

  release(): void {
    this.scope.release();
    this.picture.style.removeProperty('transform');
  }

  private grip(event: PointerEvent): void {
    if (event.button !== 0) return;
    // The picture may still be gliding: continue from where it is now.
    const { a, e, f } = new DOMMatrix(getComputedStyle(this.picture).transform);
    this.scale = a;
    this.offset = { x: e, y: f };
    this.speed = { x: 0, y: 0 };
    this.draw();
    this.fingers.set(event.pointerId, this.fromMiddle(event));
  }

  private move(event: PointerEvent): void {
    if (!this.fingers.has(event.pointerId)) return;
    const before = this.hold();
    this.fingers.set(event.pointerId, this.fromMiddle(event));
    const after = this.hold();
    const pinching = this.fingers.size > 1;
    if (pinching || this.scale > 1) event.stopPropagation(); // the drag moves the picture, not the view around it
    const previous = this.offset;
    this.enlarge(after.spread / before.spread, before.middle, after.middle);
    if (!pinching) this.offset = this.within(this.offset);
    const passed = Math.max(1, event.timeStamp - this.lastMove);
    this.lastMove = event.timeStamp;
    this.speed = { x: (this.offset.x - previous.x) / passed, y: (this.offset.y - previous.y) / passed };
    this.draw();
  }

  private letGo(event: PointerEvent): void {
    if (!this.fingers.delete(event.pointerId)) return;
    if (this.fingers.size > 0) {
      this.speed = { x: 0, y: 0 }; // the end of a pinch does not make the picture glide
      return;
    }
    const glide = event.timeStamp - this.lastMove > 50 ? 0 : GLIDE_MS;
    const scale = clamp(this.scale, this.minScale, this.maxScale);
    const { x, y } = this.offset;
    const shrunk = scale / this.scale;
    this.scale = scale;
    this.offset = this.within({ x: x * shrunk + this.speed.x * glide, y: y * shrunk + this.speed.y * glide });
    this.draw(true);
  }

  private turnWheel(event: WheelEvent): void {
    event.preventDefault();
    const at = this.fromMiddle(event);
    this.enlarge(Math.exp(event.deltaY * (event.ctrlKey ? -0.01 : -0.002)), at, at); // touchpad pinches report less
    this.scale = clamp(this.scale, this.minScale, this.maxScale);
    this.offset = this.within(this.offset);
    this.draw();
  }

  /** Scales the picture and moves the point at `from` to `to`. */
  private enlarge(by: number, from: Point, to: Point): void {
    const scale = clamp(this.scale * by, this.minScale * MIN_OVERSHOOT, this.maxScale * MAX_OVERSHOOT);
    const grown = scale / this.scale;
    this.scale = scale;
    this.offset = {
      x: to.x - (from.x - this.offset.x) * grown,
      y: to.y - (from.y - this.offset.y) * grown,
    };
  }

  /** Keeps the same part of the picture in the middle when the frame changes its size. */
  private followFrame(): void {
    const before = this.fitted;
    const fitted = this.fit();
    if (fitted === 0) return; // the frame is hidden
    this.fitted = fitted;
    if (before === 0) return; // this is the first size
    const grown = fitted / before;
    this.offset = this.within({ x: this.offset.x * grown, y: this.offset.y * grown });
    this.draw();
  }

  /** Returns how many pixels on the screen one of the picture takes before it is enlarged. */
  private fit(): number {
    const { picture, fit } = this.options;
    const shares = [this.frame.clientWidth / picture.width, this.frame.clientHeight / picture.height];
    return fit === 'cover' ? Math.max(...shares) : Math.min(...shares);
  }

  /** Returns the nearest offset at which the picture covers as much of the frame as it can. */
  private within({ x, y }: Point): Point {
    const { clientWidth, clientHeight } = this.frame;
    const { picture } = this.options;
    const scale = this.fit() * this.scale;
    const room = (length: number, frame: number) => Math.max(0, (length * scale - frame) / 2);
    const [across, down] = [room(picture.width, clientWidth), room(picture.height, clientHeight)];
    return { x: clamp(x, -across, across), y: clamp(y, -down, down) };
  }

  private hold(): { middle: Point; spread: number } {
    const [one = { x: 0, y: 0 }, other = one] = this.fingers.values();
    return {
      middle: { x: (one.x + other.x) / 2, y: (one.y + other.y) / 2 },
      spread: Math.hypot(one.x - other.x, one.y - other.y) || 1,
    };
  }

  private fromMiddle({ clientX, clientY }: MouseEvent): Point {
    const { left, top, width, height } = this.frame.getBoundingClientRect();
    return { x: clientX - left - width / 2, y: clientY - top - height / 2 };
  }

  private draw(gliding = false): void {
    const { style } = this.picture;
    style.transition = gliding ? 'transform 320ms cubic-bezier(0.2, 0.8, 0.2, 1)' : 'none';
    style.transform = `translate(${this.offset.x}px, ${this.offset.y}px) scale(${this.scale})`;
  }
}
