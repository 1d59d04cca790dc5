import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { SettingKey, type SettingsStore } from '#data/settings_store.ts';

/** The hints that a newcomer is shown, each once. Their bits are stored. */
export const GuideStep = enumeration('GuideStep', {
  firstTab: { bit: 1 },
  secondTab: { bit: 2 },
  feedPreview: { bit: 4 },
  swipeRooms: { bit: 8 },
});
export type GuideStep = MemberOf<typeof GuideStep>;

/** The view that carries a step, and what the hint beside it says. */
export interface GuideAnchor {
  readonly element: () => Element | null;
  readonly title?: string;
  readonly hint: string;
  /** A tap on the view itself is not only a tap on the hint. */
  readonly onTap?: () => void;
  /** The person drags upwards, or downwards, as the hint may have told them. */
  readonly onSwipe?: (upwards: boolean) => void;
}

const ALL_SHOWN = -1;

/**
 * Shows hints over views, one tour at a time, in the order asked. A step once completed never comes
 * again; one whose view is gone is left out and keeps its chance.
 */
export class FeatureGuide {
  private readonly scope = new Scope();
  private readonly anchors = new Map<GuideStep, GuideAnchor>();
  private readonly tour = this.scope.own(new ValueHolder<readonly GuideStep[]>([]));
  private pending: (readonly GuideStep[])[] = [];
  private shownBits = 0;
  private readonly loaded: Promise<void>;

  /** The step on screen, first of the running tour. */
  readonly current: ReadonlySignal<readonly GuideStep[]> = this.tour;

  constructor(private readonly settings: Pick<SettingsStore, 'readInt' | 'write'>) {
    this.loaded = this.loadShown();
  }

  anchorOf(step: GuideStep): GuideAnchor | undefined {
    return this.anchors.get(step);
  }

  /** Returns the function that takes the anchor away; a step on screen then ends. */
  register(step: GuideStep, anchor: GuideAnchor): () => void {
    this.anchors.set(step, anchor);
    return () => {
      if (this.anchors.get(step) !== anchor) return;
      this.anchors.delete(step);
      if (this.tour.peek()[0] === step) this.completeStep();
    };
  }

  /** Asks for steps; those already seen are left out. */
  async show(steps: readonly GuideStep[]): Promise<void> {
    await this.loaded;
    const unseen = steps.filter((step) => !this.isShown(step));
    if (this.scope.released || unseen.length === 0) return;
    this.pending.push(unseen);
    if (this.tour.peek().length === 0) this.startNext();
  }

  /** Takes a step back that was asked for: it keeps its chance. */
  putOff(step: GuideStep): void {
    this.pending = this.pending.map((steps) => steps.filter((one) => one !== step));
    if (this.tour.peek()[0] !== step) return;
    this.tour.value = this.tour.peek().slice(1);
    if (this.tour.peek().length === 0) this.startNext();
  }

  /** The person has seen the step on screen. */
  completeStep(): void {
    const [step, ...rest] = this.tour.peek();
    if (!step) return;
    this.markShown(step);
    this.tour.value = rest.filter((next) => this.isPlaced(next));
    if (this.tour.peek().length === 0) this.startNext();
  }

  markShown(step: GuideStep): void {
    if (this.isShown(step)) return;
    this.shownBits |= step.bit;
    void this.settings.write(SettingKey.shownTours, this.shownBits);
  }

  isShown(step: GuideStep): boolean {
    return (this.shownBits & step.bit) !== 0;
  }

  release(): void {
    this.pending = [];
    this.tour.value = [];
    this.scope.release();
  }

  private async loadShown(): Promise<void> {
    // When it cannot be known what was shown, nothing is: the same hints at every start annoy more.
    const stored = await this.settings.readInt(SettingKey.shownTours).catch(() => ALL_SHOWN);
    this.shownBits |= stored ?? 0;
  }

  private startNext(): void {
    for (let next = this.pending.shift(); next; next = this.pending.shift()) {
      const placed = next.filter((step) => !this.isShown(step) && this.isPlaced(step));
      if (placed.length === 0) continue;
      this.tour.value = placed;
      return;
    }
  }

  private isPlaced(step: GuideStep): boolean {
    return this.anchors.get(step)?.element()?.isConnected ?? false;
  }
}
