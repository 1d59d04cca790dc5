import { computed } from '@preact/signals-core';
import type { AccountStateStore } from '#account/account_state_store.ts';
import type { CurrentUserStore } from '#account/current_user_store.ts';
import type { Relations } from '#account/people/relations.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import type { RoomChatFeed } from '../chat/room_chat_feed.ts';
import type { RoomStateHolder } from '../state/room_state_holder.ts';

export const COUNTDOWN_SECONDS = 6;

type RoomPromptState =
  | { readonly kind: 'hidden' }
  | {
      readonly kind: 'shown';
      /** What the next tap does besides hiding the prompt. */
      readonly offer: 'nothing' | 'follow' | 'greet';
      /** How long the prompt stays hidden; null while it is visible. */
      readonly secondsLeft: number | null;
    };

interface PromptParts {
  readonly room: Pick<RoomStateHolder, 'host' | 'roomId'>;
  readonly feed: Pick<RoomChatFeed, 'sendRoomChatText'>;
  readonly account: Pick<AccountStateStore, 'accountRecord'>;
  readonly currentUser: Pick<CurrentUserStore, 'profile'>;
  readonly relations: Pick<Relations, 'followUser'>;
  readonly telemetry: Pick<Telemetry, 'reportEventIfEnabled'>;
}

/**
 * The prompt over a room's picture, for people who have not switched prompts off. Each tap hides it for a few
 * seconds; one of them also follows the host, another one greets them.
 */
export class RoomPrompt {
  private readonly scope = new Scope();
  private readonly stateHolder = this.scope.own(new ValueHolder<RoomPromptState>({ kind: 'hidden' }));
  private taps = 0;
  private followed = false;
  private greeted = false;
  private stopClock = () => {};

  readonly state: ReadonlySignal<RoomPromptState> = this.stateHolder;

  constructor(private readonly parts: PromptParts) {
    const { account, currentUser } = parts;
    // The prompt's button and greetings come from the person's settings.
    const wanted = computed(
      () => !account.accountRecord.value?.promptsOff && currentUser.profile.value !== null,
    );
    this.scope.own(
      wanted.subscribe((shown) => {
        this.stateHolder.value = shown
          ? { kind: 'shown', offer: 'nothing', secondsLeft: null }
          : { kind: 'hidden' };
      }),
    );
  }

  tap(): void {
    const state = this.stateHolder.peek();
    if (state.kind === 'hidden') return;
    if (state.offer === 'follow') this.follow();
    if (state.offer === 'greet') this.greet();
    this.taps++;
    const secondsLeft = state.secondsLeft || null; // at zero, a new period begins
    this.stateHolder.value = { kind: 'shown', offer: this.nextOffer(), secondsLeft };
    this.scope.drop(this.stopClock);
    this.stopClock = this.scope.every(1000, () => this.tick());
    this.tick();
    const fields = { control: 'prompt', taps: String(this.taps) } as const;
    this.parts.telemetry.reportEventIfEnabled('roomControl', fields);
  }

  release(): void {
    this.scope.release();
  }

  private nextOffer(): 'nothing' | 'follow' | 'greet' {
    if (this.taps < 2) return 'nothing';
    if (!this.followed && this.parts.room.host.peek().followed === false) return 'follow';
    return this.greeted ? 'nothing' : 'greet';
  }

  /** Follows the host. A failure stays silent, because the person did not ask for this explicitly. */
  private follow(): void {
    const { relations, room } = this.parts;
    this.followed = true;
    relations.followUser(room.host.peek().id, room.roomId).catch(() => {});
  }

  private greet(): void {
    const { currentUser, feed } = this.parts;
    this.greeted = true;
    const greetings = currentUser.profile.peek()?.quickPhrases ?? [];
    const greeting = greetings[Math.floor(Math.random() * greetings.length)];
    if (greeting) feed.sendRoomChatText(greeting).catch(() => {});
  }

  private tick(): void {
    const state = this.stateHolder.peek();
    const left = state.kind === 'shown' ? state.secondsLeft : 0;
    if (left !== null && left < 1) this.scope.drop(this.stopClock);
    if (state.kind === 'hidden') return;
    const secondsLeft = left === null ? COUNTDOWN_SECONDS : left < 1 ? null : left - 1;
    this.stateHolder.value = { ...state, secondsLeft };
  }
}
