import { delay } from '#core/delay.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { ChatId } from '#data/ids.ts';
import type { ProfileCache } from '../people/profile_cache.ts';
import type { ChatAccessInfo, ChatRequests } from './chat_requests.ts';
import type { ConversationList } from './conversation_list.ts';
import { texts } from './texts.ts';

/** Whether the signed-in person may write to the peer; `pending` until the service has answered. */
type ChatAvailability = 'pending' | 'allowed' | 'refused';

export interface ChatAccess {
  readonly availability: ChatAvailability;
  /** The service's reason for a refusal; may be empty. */
  readonly message: string;
  /** The minimum value of a gift that opens the conversation; null when unknown. */
  readonly leastCoins: number | null;
  /** The error of the last check, which leaves the state at `pending`. */
  readonly error: unknown;
}

interface ChatAccessServices {
  readonly requests: Pick<ChatRequests, 'fetchChatAccess'>;
  readonly list: Pick<ConversationList, 'findPeer'>;
  readonly profiles: Pick<ProfileCache, 'fetchUserProfilesByIds'>;
}

const RECONNECT_PAUSE_MS = 2000;

/** Asks the service whether the signed-in person may write to a peer. */
export class ChatAccessCheck {
  private readonly scope = new Scope();
  private readonly accessHolder = this.scope.own(
    new ValueHolder<ChatAccess>({ availability: 'pending', message: '', leastCoins: null, error: null }),
  );
  private pendingAccessCheck: Promise<ChatAccessInfo> | undefined;

  readonly access: ReadonlySignal<ChatAccess> = this.accessHolder;

  constructor(
    private readonly peerId: ChatId,
    private readonly services: ChatAccessServices,
  ) {}

  /** Checks again whether the person may write, if they could not. Also called when either has written. */
  checkIfLocked(): void {
    if (this.access.peek().availability !== 'allowed') this.checkAvailability().catch(() => {});
  }

  /**
   * Checks the access again after a gift, which may have opened the conversation. Tries twice, because the
   * service sometimes needs a moment.
   */
  async reconnectConversation(): Promise<void> {
    await this.pendingAccessCheck?.catch(() => {});
    const info = await this.checkAvailability().catch(() => null);
    if (info?.allowed) return;
    await delay(RECONNECT_PAUSE_MS, this.scope.signal);
    await this.checkAvailability();
  }

  /** Checks whether the person may write. Simultaneous calls share one request. */
  checkAvailability(): Promise<ChatAccessInfo> {
    this.pendingAccessCheck ??= this.runAvailabilityCheck()
      .catch((error) => {
        this.accessHolder.update((access) => ({ ...access, error }));
        throw error;
      })
      .finally(() => {
        this.pendingAccessCheck = undefined;
      });
    return this.pendingAccessCheck;
  }

  release(): void {
    this.scope.release();
  }

  private async runAvailabilityCheck(): Promise<ChatAccessInfo> {
    const { list, profiles, requests } = this.services;
    const { peerId } = this;
    if (this.accessHolder.peek().error !== null) {
      this.accessHolder.update((access) => ({ ...access, error: null }));
    }
    const profile = list.findPeer(peerId) ?? (await profiles.fetchUserProfilesByIds([peerId])).get(peerId);
    if (!profile) throw new Error(texts.peerUnknown);
    const info = await requests.fetchChatAccess(profile.id);
    const { allowed, message, leastCoins } = info;
    const availability = allowed ? 'allowed' : 'refused';
    this.accessHolder.value = { availability, message, leastCoins, error: null };
    return info;
  }
}
