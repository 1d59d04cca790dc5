/*
 * Draws what the search page shows before any results cover it: stored keywords first, then
 * suggested people. The two halves share no state. The keywords come from the page's SearchState,
 * and a tap on one goes through onSearch, the same function that the search field submits to. The
 * suggestions come from a RecommendedUsers controller built here on the gateway, and a tap on one
 * leaves the search for a live room or a profile.
 */
import { fillText } from '#core/text_table.ts';
import type { ListedProfile } from '#data/people/listed_profile.ts';
import { RouteName } from '#data/route_name.ts';
import { Gateway } from '#net/gateway.ts';
import { PersonRow } from '#screens/profile/person_row.tsx';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { LiveAvatar } from '#shared/people/live_avatar.tsx';
import { useOpenProfile } from '#shared/people/use_people.ts';
import { texts as sharedTexts } from '#shared/texts.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { figureFont } from '#ui_kit/text/figures.ts';
import { RecommendedUsers } from './recommended_users.ts';
import './search_landing_body.css';
import type { SearchState } from './search_state.ts';
import { texts } from './texts.ts';

interface SearchLandingBodyProps {
  state: SearchState;
  /**
   * Gets a history keyword exactly as stored; the page trims it and rejects blank text before
   * searching.
   */
  onSearch: (keyword: string) => void;
}

/** Shown before a search: earlier keywords and suggested people. */
export function SearchLandingBody({ state, onSearch }: SearchLandingBodyProps) {
  return (
    <div class="search-landing">
      <SearchHistoryPanel state={state} onSearch={onSearch} />
      <RecommendedUsersSection />
    </div>
  );
}

/**
 * Stays on the page with an empty history: the heading remains, while the clear button is disabled
 * and takes the extra class "away".
 */
function SearchHistoryPanel({ state, onSearch }: SearchLandingBodyProps) {
  // Drawn in stored order, so the oldest keyword comes first. A keyword can serve as its own key
  // because SearchState does not add one that is already stored.
  const history = state.history.value;
  const empty = history.length === 0;
  return (
    <section>
      <header>
        <h2>{texts.history}</h2>
        <Pressable
          class={empty ? 'clear-history away' : 'clear-history'}
          disabled={empty}
          onPress={() => void state.clearSearchHistory()}
        >
          <Icon name="trash" size={16} />
          {texts.clearHistory}
        </Pressable>
      </header>
      <div class="keywords">
        {history.map((keyword) => (
          <Pressable key={keyword} onPress={() => onSearch(keyword)}>
            {keyword}
          </Pressable>
        ))}
      </div>
    </section>
  );
}

function RecommendedUsersSection() {
  const gateway = useHolder(Gateway);
  const { users } = useController(() => new RecommendedUsers(gateway));
  // The whole section, heading included, is left out while there is nobody to suggest. This return
  // has to stay below the hooks, which must run in the same order on each render.
  if (users.value.length === 0) return null;
  return (
    <section class="recommended">
      <h2>
        {texts.recommended}
        <Icon name="heart" size={18} color={colors.accent} filled />
      </h2>
      <div class="icon-behind">
        <Icon name="heart" size={86} color={colors.accent} filled />
      </div>
      {users.value.map((user) => (
        <RecommendedUser key={user.profile.id} {...user} />
      ))}
    </section>
  );
}

/** A suggested person. Opens their room if it is live, else their page. */
function RecommendedUser({ profile, roomId }: ListedProfile) {
  const navigation = useNavigation();
  const openProfile = useOpenProfile();
  // Shared by the row and the avatar, so a tap on either leads to the same place.
  const open = () => {
    if (roomId) void navigation.push(RouteName.liveRoom, { roomId });
    else openProfile(profile);
  };
  const id = (
    <div class="id" style={{ fontFamily: figureFont }}>
      {fillText(sharedTexts.userId, { id: profile.id })}
    </div>
  );
  // The live mark uses the same test of roomId as open does, so an avatar marked live leads to the
  // room and an unmarked one to the profile.
  const avatar = (
    <LiveAvatar
      profile={profile}
      size={60}
      place={64}
      badges={false}
      live={Boolean(roomId)}
      onOpenRoom={open}
    />
  );
  return (
    <PersonRow profile={profile} height={76} avatar={avatar} below={id} onPress={open}>
      <Icon name="forward" size={14} color={colors.faintText} />
    </PersonRow>
  );
}
