import { readOrNull } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { CallOffer } from '#data/room_detail.ts';
import { readCallOfferChange } from '#data/room_events.ts';
import type { RoomStateHolder } from '../room_state_holder.ts';
import { texts } from './texts.ts';

/** A few words that slide out beside the call button. */
export interface CallNotice {
  readonly text: string;
}

/** Whether the host of a room takes calls, and the notice to show about that or about the person's request. */
export class HostCallOffer {
  private readonly scope = new Scope();
  private readonly current = this.scope.own(new ValueHolder<CallOffer | null>(null));
  private readonly told = this.scope.own(new ValueHolder<CallNotice | null>(null));
  /** The room's server has told of a change: the gateway's answer is older. */
  private changed = false;

  readonly offer: ReadonlySignal<CallOffer | null> = this.current;
  /** It stays until it has been shown for long enough. */
  readonly notice: ReadonlySignal<CallNotice | null> = this.told;

  constructor(room: Pick<RoomStateHolder, 'host' | 'requests' | 'worker'>) {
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
    room.requests.callOffer(room.host.peek().id).then(
      (offer) => !this.changed && !this.scope.released && this.applyPinnedEntry(offer),
      () => {}, // they have left
    );
  }

  publishNoticeText(text: string): CallNotice {
    const notice = { text };
    this.told.value = notice;
    return notice;
  }

  /** It has been shown for long enough. A newer one stays. */
  noticeRead(notice: CallNotice): void {
    if (this.told.peek() === notice) this.told.value = null;
  }

  release(): void {
    this.scope.release();
  }

  /** A newer price replaces the one shown, without another notice. */
  private applyPinnedEntry(offer: CallOffer | null): void {
    const isNews = offer !== null && this.current.peek() === null;
    this.current.value = offer;
    if (isNews) this.publishNoticeText(texts.offered);
    if (!offer && this.told.peek()?.text === texts.offered) this.told.value = null;
  }
}
