import type { AppUpdateInfo } from '#account/app_updates.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { PopupNotice } from '#data/people/current_user_profile.ts';

/** In order of priority, the highest last. An urgent popup replaces the one that is shown. */
const kinds = ['linkNotice', 'userNotice', 'appUpdate', 'urgent'] as const;
export type HomePopupKind = (typeof kinds)[number];

/** A popup that the home page shows by itself. */
export type HomePopup =
  | { readonly kind: 'linkNotice'; readonly link: string }
  | { readonly kind: 'userNotice'; readonly notice: PopupNotice }
  | { readonly kind: 'appUpdate'; readonly info: AppUpdateInfo };

/** Shows popups one after another: the highest priority first, and the latest within a kind. */
export class HomePopupQueue<P extends { readonly kind: HomePopupKind } = HomePopup> {
  private readonly currentHolder = new ValueHolder<P | null>(null);
  /** The next popup is last. */
  private waiting: readonly P[] = [];

  readonly current: ReadonlySignal<P | null> = this.currentHolder;

  add(popup: P): void {
    const current = this.currentHolder.peek();
    const interrupts = popup.kind === 'urgent' && current !== null && current.kind !== 'urgent';
    this.waiting = [...this.waiting, ...(interrupts ? [current] : []), popup].sort(
      (one, other) => kinds.indexOf(one.kind) - kinds.indexOf(other.kind),
    );
    if (interrupts || current === null) this.showNext();
  }

  /** Call when a popup has closed. Does nothing if another popup has already replaced it. */
  close(popup: P): void {
    if (popup === this.currentHolder.peek()) this.showNext();
  }

  release(): void {
    this.currentHolder.release();
  }

  private showNext(): void {
    this.currentHolder.value = this.waiting.at(-1) ?? null;
    this.waiting = this.waiting.slice(0, -1);
  }
}
