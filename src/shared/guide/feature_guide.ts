import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { SettingKey, type SettingsStore } from '#data/settings_store.ts';

/** The hints for new users. Each is shown once: the bits of those shown are stored. */
export const GuideStep = enumeration('GuideStep', {
  firstTab: { bit: 1 },
  secondTab: { bit: 2 },
  feedPreview: { bit: 4 },
  swipeRooms: { bit: 8 },
});
export type GuideStep = MemberOf<typeof GuideStep>;

/** The view that a hint points at, and the hint's text. */
export interface GuideAnchor {
  readonly element: () => Element | null;
  readonly title?: string;
  readonly hint: string;
  /** Called when the person taps the view itself, not only the hint. */
  readonly onTap?: () => void;
  /** Called when the person swipes up or down, for a hint that explains a swipe. */
  readonly onSwipe?: (upwards: boolean) => void;
}

const ALL_SHOWN = -1;

/**
 * Decides which hint is shown to a new user: one tour of steps at a time, in the order requested. A completed step
 * never comes again. A step without a view is skipped and may come later.
 */
export class FeatureGuide {
  private readonly scope = new Scope();
  private readonly anchors = new Map<GuideStep, GuideAnchor>();
  private readonly currentHolder = this.scope.own(new ValueHolder<readonly GuideStep[]>([]));
  private pending: (readonly GuideStep[])[] = [];
  private shownBits = 0;
  private readonly loaded: Promise<void>;

  /** The remaining steps of the running tour. The first one is on screen. */
  readonly current: ReadonlySignal<readonly GuideStep[]> = this.currentHolder;

  constructor(private readonly settings: Pick<SettingsStore, 'readInt' | 'write'>) {
    this.loaded = this.loadShown();
  }

  anchorOf(step: GuideStep): GuideAnchor | undefined {
    return this.anchors.get(step);
  }

  /** Registers the view of a step. Returns the function that removes it: a step on screen then comes another time. */
  register(step: GuideStep, anchor: GuideAnchor): () => void {
    this.anchors.set(step, anchor);
    return () => {
      if (this.anchors.get(step) !== anchor) return;
      this.anchors.delete(step);
      if (this.currentHolder.peek()[0] === step) this.goOn();
    };
  }

  /** Requests a tour. Steps that were shown before are skipped. */
  async show(steps: readonly GuideStep[]): Promise<void> {
    await this.loaded;
    const unseen = steps.filter((step) => !this.isShown(step));
    if (this.scope.released || unseen.length === 0) return;
    this.pending.push(unseen);
    if (this.currentHolder.peek().length === 0) this.startNext();
  }

  /** Withdraws a requested step, which may come later. */
  putOff(step: GuideStep): void {
    this.pending = this.pending.map((steps) => steps.filter((one) => one !== step));
    if (this.currentHolder.peek()[0] === step) this.goOn();
  }

  /** Completes the step on screen and goes on to the next. */
  completeStep(): void {
    const [step] = this.currentHolder.peek();
    if (!step) return;
    this.markShown(step);
    this.goOn();
  }

  markShown(step: GuideStep): void {
    if (this.isShown(step)) return;
    this.shownBits |= step.bit;
    // Another window may have shown others meanwhile.
    void this.loadShown().then(() => this.settings.write(SettingKey.shownTours, this.shownBits));
  }

  isShown(step: GuideStep): boolean {
    return (this.shownBits & step.bit) !== 0;
  }

  release(): void {
    this.pending = [];
    this.currentHolder.value = [];
    this.scope.release();
  }

  private async loadShown(): Promise<void> {
    // If this cannot be read, no hints are shown: repeating them at every start would annoy more.
    const stored = await this.settings.readInt(SettingKey.shownTours).catch(() => ALL_SHOWN);
    this.shownBits |= stored ?? 0;
  }

  private goOn(): void {
    const [, ...rest] = this.currentHolder.peek();
    this.currentHolder.value = rest.filter((next) => this.isPlaced(next));
    if (this.currentHolder.peek().length === 0) this.startNext();
  }

  private startNext(): void {
    for (let next = this.pending.shift(); next; next = this.pending.shift()) {
      const placed = next.filter((step) => !this.isShown(step) && this.isPlaced(step));
      if (placed.length === 0) continue;
      this.currentHolder.value = placed;
      return;
    }
  }

  private isPlaced(step: GuideStep): boolean {
    return this.anchors.get(step)?.element()?.isConnected ?? false;
  }
}
