import { readOrNull } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { CallOffer } from '#data/rooms/room_detail.ts';
import { readCallOfferChange } from '#data/rooms/room_events.ts';
import { loadBeforeEvents } from '../connection/load_before_events.ts';
import type { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from './texts.ts';

/** A short notice that slides out beside the call button. */
export interface CallNotice {
  readonly text: string;
}

/** The host's offer to take calls, and the notice about that offer or the person's own request. */
export class HostCallOffer {
  private readonly scope = new Scope();
  private readonly offerHolder = this.scope.own(new ValueHolder<CallOffer | null>(null));
  private readonly noticeHolder = this.scope.own(new ValueHolder<CallNotice | null>(null));
  /** A newer state than the gateway's answer is known. */
  private changed = false;

  readonly offer: ReadonlySignal<CallOffer | null> = this.offerHolder;
  /** The notice to show, until `noticeRead`. */
  readonly notice: ReadonlySignal<CallNotice | null> = this.noticeHolder;

  constructor(room: Pick<RoomStateHolder, 'ended' | 'host' | 'requests' | 'worker'>) {
    this.scope.own(
      room.worker.updates.listen(({ events = [] }) => {
        for (const { kind, payload } of events) {
          if (kind !== 'callOffer') continue;
          readOrNull(() => {
            this.applyPinnedEntry(readCallOfferChange(payload));
            this.changed = true;
          });
        }
      }),
    );
    this.scope.own(
      room.ended.subscribe((ended) => {
        if (!ended) return;
        this.applyPinnedEntry(null);
        this.changed = true;
      }),
    );
    const load = () =>
      room.requests.callOffer(room.host.peek().id).then(
        (offer) => {
          if (!this.changed && !this.scope.released) this.applyPinnedEntry(offer);
        },
        () => {}, // the person has left
      );
    this.scope.own(loadBeforeEvents(room.worker, load));
  }

  publishNoticeText(text: string): CallNotice {
    const notice = { text };
    this.noticeHolder.value = notice;
    return notice;
  }

  /** The price has changed, but the room has not told it. */
  showPrice(price: number): void {
    this.offerHolder.update((offer) => offer && { ...offer, price });
  }

  /** Removes the notice, unless a newer one has replaced it. */
  noticeRead(notice: CallNotice): void {
    if (this.noticeHolder.peek() === notice) this.noticeHolder.value = null;
  }

  release(): void {
    this.scope.release();
  }

  /** A price change updates the offer without another notice. */
  private applyPinnedEntry(offer: CallOffer | null): void {
    const isNews = offer !== null && this.offerHolder.peek() === null;
    this.offerHolder.value = offer;
    if (isNews) this.publishNoticeText(texts.offered);
    if (!offer && this.noticeHolder.peek()?.text === texts.offered) this.noticeHolder.value = null;
  }
}
