import type { AppUpdateInfo } from '#account/app_updates.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { PopupNotice } from '#data/current_user_profile.ts';

/** The most pressing last. An urgent one does not wait for what is shown. */
const kinds = ['linkNotice', 'userNotice', 'appUpdate', 'urgent'] as const;
export type HomePopupKind = (typeof kinds)[number];

/** What the home page may lay before a person who did not ask for it. */
export type HomePopup =
  | { readonly kind: 'linkNotice'; readonly link: string }
  | { readonly kind: 'userNotice'; readonly notice: PopupNotice }
  | { readonly kind: 'appUpdate'; readonly info: AppUpdateInfo };

/** Lets popups come one after the other: the most pressing first, and of one kind the latest. */
export class HomePopupQueue<P extends { readonly kind: HomePopupKind } = HomePopup> {
  private readonly shown = new ValueHolder<P | null>(null);
  /** The next one stands last. */
  private waiting: readonly P[] = [];

  readonly current: ReadonlySignal<P | null> = this.shown;

  add(popup: P): void {
    const current = this.shown.peek();
    const interrupts = popup.kind === 'urgent' && current !== null && current.kind !== 'urgent';
    this.waiting = [...this.waiting, ...(interrupts ? [current] : []), popup].sort(
      (one, other) => kinds.indexOf(one.kind) - kinds.indexOf(other.kind),
    );
    if (interrupts || current === null) this.showNext();
  }

  /** However it was closed. Nothing happens for one that has already made room for another. */
  close(popup: P): void {
    if (popup === this.shown.peek()) this.showNext();
  }

  release(): void {
    this.shown.release();
  }

  private showNext(): void {
    this.shown.value = this.waiting.at(-1) ?? null;
    this.waiting = this.waiting.slice(0, -1);
  }
}
