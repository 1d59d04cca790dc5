import { Scope } from '#core/scope.ts';

interface Point {
  readonly x: number;
  readonly y: number;
}

interface ZoomOptions {
  readonly least?: number;
  readonly most?: number;
  /** The picture's own size; only its shape counts. */
  readonly picture: { readonly width: number; readonly height: number };
  readonly fit?: 'contain' | 'cover';
}

/** Fingers may go so much further, until they let go. */
const LEAST_HELD = 0.8;
const MOST_HELD = 1.2;
/** A picture that is let go in motion glides on as far as it would have come in this time. */
const GLIDE_MS = 180;

const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));

/** Lets fingers, or a mouse and its wheel, enlarge a picture that is fitted into a frame and move it about. */
export class ImageZoom {
  private readonly scope = new Scope();
  private readonly fingers = new Map<number, Point>();
  private scale = 1;
  /** From the frame's middle to the picture's. */
  private offset: Point = { x: 0, y: 0 };
  /** Pixels a millisecond. */
  private speed: Point = { x: 0, y: 0 };
  private lastMove = 0;
  private readonly least: number;
  private readonly most: number;

  constructor(
    private readonly frame: HTMLElement,
    private readonly picture: HTMLElement,
    private readonly options: ZoomOptions,
  ) {
    this.least = options.least ?? 0.8;
    this.most = options.most ?? 4;
    const { signal } = this.scope;
    frame.addEventListener('pointerdown', (event) => this.grip(event), { signal });
    frame.addEventListener('pointermove', (event) => this.move(event), { signal });
    for (const type of ['pointerup', 'pointercancel', 'pointerleave'] as const) {
      frame.addEventListener(type, (event) => this.letGo(event), { signal });
    }
    frame.addEventListener('wheel', (event) => this.turnWheel(event), { signal, passive: false });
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
    // It may still be on its way to where it was let go.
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
    if (pinching || this.scale > 1) event.stopPropagation(); // it moves the picture, not what is around it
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
      this.speed = { x: 0, y: 0 }; // pinched, not thrown
      return;
    }
    const glide = event.timeStamp - this.lastMove > 50 ? 0 : GLIDE_MS;
    const scale = clamp(this.scale, this.least, this.most);
    const { x, y } = this.offset;
    const shrunk = scale / this.scale;
    this.scale = scale;
    this.offset = this.within({ x: x * shrunk + this.speed.x * glide, y: y * shrunk + this.speed.y * glide });
    this.draw(true);
  }

  private turnWheel(event: WheelEvent): void {
    event.preventDefault();
    const at = this.fromMiddle(event);
    this.enlarge(Math.exp(event.deltaY * (event.ctrlKey ? -0.01 : -0.002)), at, at); // a pinched touchpad tells of less
    this.scale = clamp(this.scale, this.least, this.most);
    this.offset = this.within(this.offset);
    this.draw();
  }

  /** What was below `from` lies below `to` afterwards. */
  private enlarge(by: number, from: Point, to: Point): void {
    const scale = clamp(this.scale * by, this.least * LEAST_HELD, this.most * MOST_HELD);
    const grown = scale / this.scale;
    this.scale = scale;
    this.offset = {
      x: to.x - (from.x - this.offset.x) * grown,
      y: to.y - (from.y - this.offset.y) * grown,
    };
  }

  /** The nearest place at which no edge of the picture is further inside than it must be. */
  private within({ x, y }: Point): Point {
    const { clientWidth, clientHeight } = this.frame;
    const { picture, fit } = this.options;
    const shares = [clientWidth / picture.width, clientHeight / picture.height];
    const fitted = (fit === 'cover' ? Math.max(...shares) : Math.min(...shares)) * this.scale;
    const room = (length: number, frame: number) => Math.max(0, (length * fitted - frame) / 2);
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
