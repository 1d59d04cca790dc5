import type { Relations } from '#account/relations.ts';
import { type Page, PagedList } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { CollectionSummary } from '#data/collection_summary.ts';
import type { FeedEntry } from '#data/feed_entry.ts';
import type { LabeledItem } from '#data/labeled_item.ts';
import { SettingKey, type SettingsStore } from '#data/settings_store.ts';
import type { UserProfile } from '#data/user_profile.ts';
import { ask, type Gateway } from '#net/gateway.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import { contentKinds } from '#telemetry/track_fields.ts';
import { readSearchReply, type SearchReply, SearchTab } from './search_reply.ts';
import { searchRequests as wire } from './wire.ts';

const PAGE_SIZE = 20;
const KEPT_KEYWORDS = 10;

interface SearchNeeds {
  readonly gateway: Pick<Gateway, 'request'>;
  readonly relations: Pick<Relations, 'beginRequest'>;
  readonly settings: Pick<SettingsStore, 'changeTexts' | 'readTexts' | 'write'>;
  readonly telemetry: Pick<Telemetry, 'reportEventIfEnabled'>;
  /** A page could not be loaded; the lists keep what they have. */
  readonly onError: (error: unknown) => void;
}

/** What the person looks for, what was found, and what they have looked for before. */
export class SearchState {
  private readonly scope = new Scope();
  private readonly past = this.scope.own(new ValueHolder<readonly string[]>([]));
  /** What the lists belong to, whatever stands in the field by now. */
  private keyword = '';
  /** The person is through with it: also the same keyword is looked for anew next time. */
  private ended = false;
  /** By which reports know the search. */
  private searchId = '';

  /** What stands in the field. */
  readonly text = this.scope.own(new ValueHolder(''));
  /** The latest keywords, the oldest first. */
  readonly history: ReadonlySignal<readonly string[]> = this.past;

  readonly users: PagedList<UserProfile>;
  readonly rooms: PagedList<FeedEntry>;
  readonly items: PagedList<LabeledItem>;
  readonly collections: PagedList<CollectionSummary>;

  constructor(private readonly needs: SearchNeeds) {
    this.users = this.listOf(SearchTab.users, ({ users }) => users);
    this.rooms = this.listOf(SearchTab.rooms, ({ rooms }) => rooms);
    this.items = this.listOf(SearchTab.items, ({ items }) => items);
    this.collections = this.listOf(SearchTab.collections, ({ collections }) => collections);
  }

  start(): void {
    void this.loadSearchHistory();
  }

  /** What was found stays when the keyword is the same as before. */
  startSearch(keyword: string): void {
    if (keyword !== this.keyword || this.ended) {
      this.ended = false;
      this.keyword = keyword;
      this.searchId = crypto.randomUUID();
      for (const list of [this.users, this.rooms, this.items, this.collections]) list.reset();
    }
    this.text.value = keyword;
    void this.remember(keyword);
  }

  /** The field is empty; what was found stays until the next search. */
  endSearch(): void {
    this.ended = true;
    this.text.value = '';
  }

  async clearSearchHistory(): Promise<void> {
    this.past.value = [];
    await this.needs.settings.write(SettingKey.searchHistory, null);
  }

  /** The person opens something that was found. */
  reportSearchResultTap({ found }: SearchTab, contentId: string, position: number): void {
    this.needs.telemetry.reportEventIfEnabled('searchResultTap', {
      searchId: this.searchId,
      resultKind: found,
      contentKind: contentKinds.find((kind) => kind === found),
      contentId,
      position,
    });
  }

  release(): void {
    this.scope.release();
  }

  private async loadSearchHistory(): Promise<void> {
    const stored = await this.needs.settings.readTexts(SettingKey.searchHistory).catch(() => null);
    if (!this.scope.released) this.past.value = stored?.slice(-KEPT_KEYWORDS) ?? [];
  }

  private async remember(keyword: string): Promise<void> {
    await this.needs.settings.changeTexts(SettingKey.searchHistory, (stored) =>
      stored.includes(keyword) ? stored : [...stored, keyword].slice(-KEPT_KEYWORDS),
    );
    await this.loadSearchHistory();
  }

  private listOf<T extends { readonly id: string }>(
    tab: SearchTab,
    pick: (reply: SearchReply) => Page<T>,
  ): PagedList<T> {
    const { gateway, relations, telemetry, onError } = this.needs;
    const load = async (cursor: number, signal: AbortSignal) => {
      const learn = relations.beginRequest();
      const params = {
        [wire.kind]: tab.code,
        [wire.keyword]: this.keyword,
        [wire.cursor]: cursor,
        [wire.size]: PAGE_SIZE,
      };
      const reply = await ask(gateway, { path: wire.path, params, signal }, readSearchReply);
      learn(reply.users.items);
      const page = pick(reply);
      if (cursor === 0 && !signal.aborted) {
        const { searchId } = this;
        const count = { resultKind: tab.found, resultCount: page.items.length };
        telemetry.reportEventIfEnabled('searchResults', { searchId, ...count });
      }
      return page;
    };
    return this.scope.own(new PagedList({ load, keyOf: ({ id }) => id, onError }));
  }
}
