/*
 * Holds one search: the field's text, the keyword being searched, a paged list per kind of result
 * and the stored history. startSearch resets the lists but requests nothing for a new keyword; a
 * list asks the gateway when it is refreshed or loads more, using the keyword and search id held
 * at that moment. History changes go to the settings and are then read back into the signal.
 * Everything disposable belongs to one Scope, which release ends.
 */
import type { Relations } from '#account/people/relations.ts';
import { type Page, PagedList } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import type { CollectionSummary } from '#data/posts/collection_summary.ts';
import type { LabeledItem } from '#data/posts/labeled_item.ts';
import type { FeedEntry } from '#data/rooms/feed_entry.ts';
import { SettingKey, type SettingsStore } from '#data/settings_store.ts';
import { ask, type Gateway } from '#net/gateway.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import { contentKinds } from '#telemetry/track_fields.ts';
import { readSearchReply, type SearchReply, SearchTab } from './search_reply.ts';
import { searchRequests as wire } from './wire.ts';

const PAGE_SIZE = 20;
/**
 * Applied both when a keyword is added and when the history is read, so a longer stored list is
 * still shown cut to ten.
 */
const MAX_KEYWORDS = 10;

/**
 * Names just the members used here, so a test can pass a small object in place of a whole service.
 */
interface SearchServices {
  readonly gateway: Gateway;
  readonly relations: Pick<Relations, 'beginRequest'>;
  readonly settings: Pick<SettingsStore, 'changeTexts' | 'readTexts' | 'write'>;
  readonly telemetry: Pick<Telemetry, 'reportEventIfEnabled'>;
}

/** The search: keyword, results and history. */
export class SearchState {
  /**
   * Must stay the first field: the initializers below already call own on it.
   */
  private readonly scope = new Scope();
  private readonly historyHolder = this.scope.own(new ValueHolder<readonly string[]>([]));
  /** The keyword of the current results. The field may have changed since. */
  private keyword = '';
  /** Whether the person has cleared the field: then even the same keyword starts a new search. */
  private ended = false;
  /** Identifies the search in reports. */
  private searchId = '';

  /** The text in the field. */
  readonly text = this.scope.own(new ValueHolder(''));
  /** The latest keywords, the oldest first. */
  readonly history: ReadonlySignal<readonly string[]> = this.historyHolder;

  readonly users: PagedList<UserProfile>;
  readonly rooms: PagedList<FeedEntry>;
  readonly items: PagedList<LabeledItem>;
  readonly collections: PagedList<CollectionSummary>;

  /**
   * listOf reads the services and the scope, and both are set by the time this body runs.
   */
  constructor(private readonly services: SearchServices) {
    this.users = this.listOf(SearchTab.users, ({ users }) => users);
    this.rooms = this.listOf(SearchTab.rooms, ({ rooms }) => rooms);
    this.items = this.listOf(SearchTab.items, ({ items }) => items);
    this.collections = this.listOf(SearchTab.collections, ({ collections }) => collections);
  }

  start(): void {
    void this.loadSearchHistory();
  }

  /**
   * Starts a search and returns true. The same keyword as before keeps its results; what could not be loaded is
   * requested again.
   */
  startSearch(keyword: string): boolean {
    // The keyword starts out empty, so the first real one always begins a search. After 灯, another
    // 灯 returns false; with endSearch in between it returns true.
    const begins = keyword !== this.keyword || this.ended;
    const lists = [this.users, this.rooms, this.items, this.collections];
    if (begins) {
      this.ended = false;
      this.keyword = keyword;
      this.searchId = crypto.randomUUID();
      // Comes after the new keyword and id are in place, because a load started from here on reads
      // both.
      for (const list of lists) list.reset();
    } else {
      // Lists without an error are left untouched, including those whose tab has not been opened.
      for (const list of lists) if (list.state.peek().error !== undefined) void list.refreshIfStale();
    }
    // Also fills the field when the keyword came from the history instead of being typed.
    this.text.value = keyword;
    void this.remember(keyword);
    return begins;
  }

  /** Call when the field is cleared. The results stay until the next search. */
  endSearch(): void {
    // The keyword itself is kept, so results still on screen can load further pages of the same
    // search.
    this.ended = true;
    this.text.value = '';
  }

  async clearSearchHistory(): Promise<void> {
    // Empties the history on screen before the write, so the person does not wait for storage.
    this.historyHolder.value = [];
    await this.services.settings.write(SettingKey.searchHistory, null);
  }

  /** Reports that the person has opened a result. */
  reportSearchResultTap({ found }: SearchTab, contentId: string, position: number): void {
    // The content kind is present just for names that telemetry also lists as content: a room's
    // "live" is one, while "user" finds no match and is left undefined.
    this.services.telemetry.reportEventIfEnabled('searchResultTap', {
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
    // History that cannot be read counts as none, so a storage error does not disturb the search.
    const stored = await this.services.settings.readTexts(SettingKey.searchHistory).catch(() => null);
    // The state may have been released during the read, and its holder must not be set after that.
    if (!this.scope.released) this.historyHolder.value = stored?.slice(-MAX_KEYWORDS) ?? [];
  }

  private async remember(keyword: string): Promise<void> {
    // Example with a full list: a new keyword is appended as the eleventh and the oldest falls
    // off. A known keyword returns the stored list unchanged.
    await this.services.settings.changeTexts(SettingKey.searchHistory, (stored) =>
      stored.includes(keyword) ? stored : [...stored, keyword].slice(-MAX_KEYWORDS),
    );
    await this.loadSearchHistory();
  }

  /**
   * Builds the list for one tab. The request names the tab by its code, and pick takes the
   * matching page out of the reply, so the two must describe the same kind.
   */
  private listOf<T extends { readonly id: string }>(
    tab: SearchTab,
    pick: (reply: SearchReply) => Page<T>,
  ): PagedList<T> {
    const { gateway, relations, telemetry } = this.services;
    const load = async (cursor: number, signal: AbortSignal) => {
      // Has to run before the request is sent; the function it returns takes the people once the
      // reply is there.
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
      // Reports the size of the first page, not a total. An aborted load is skipped because
      // searchId may already belong to a later search.
      if (cursor === 0 && !signal.aborted) {
        const { searchId } = this;
        const count = { resultKind: tab.found, resultCount: page.items.length };
        telemetry.reportEventIfEnabled('searchResults', { searchId, ...count });
      }
      return page;
    };
    // The id is the key, so an entry that appears on two pages is held once.
    return this.scope.own(new PagedList({ load, keyOf: ({ id }) => id }));
  }
}
