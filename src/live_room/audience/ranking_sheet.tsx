/*
 * Lays out the room's rankings: a podium above, and below it a tab for each period with its own
 * list and a bar for the signed-in person's place. `RoomRankings` holds the data, and the
 * components here read its signals and ask it to load. The podium is requested when the sheet
 * mounts, while each list is loaded through its `RefreshList`. Taps travel up to `RankingSheet`,
 * which closes itself before it opens a profile or the gifts.
 */
import { useEffect } from 'preact/hooks';
import { fillText } from '#core/text_table.ts';
import { formatWithCommas } from '#core/time_formats.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import type { CategoryUserEntry } from '#data/rooms/room_lists.ts';
import { giftSources } from '#gifts/wire.ts';
import { DecoratedAvatar } from '#shared/people/decorated_avatar.tsx';
import { useOpenProfile } from '#shared/people/use_people.ts';
import { UserBadgeRow } from '#shared/people/user_badge_row.tsx';
import { UserNameLine } from '#shared/people/user_name_line.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { TabBar } from '#ui_kit/controls/tab_bar.tsx';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { cappedScreenWidth, screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { textSizes } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RefreshList } from '#ui_kit/lists/refresh_list.tsx';
import { PagePosition } from '#ui_kit/pager/page_position.ts';
import { Pager } from '#ui_kit/pager/pager.tsx';
import { figureFont } from '#ui_kit/text/figures.ts';
import { RollingNumber } from '#ui_kit/text/rolling_number.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { useOpenGifts } from '../page/open_gifts.ts';
import './ranking_sheet.css';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { rankingTexts, texts } from '../texts.ts';
import { Medal } from './medal.tsx';
import { type RoomRanking, RoomRankings } from './room_rankings.ts';

/** The room's top givers: three on a podium, the others in lists. */
export function RankingSheet({ onClose }: { onClose: () => void }) {
  // The source tells telemetry that gifts opened from here came from the ranking.
  const openGifts = useOpenGifts(giftSources.roomRanking);
  const openProfile = useOpenProfile();
  const rankings = useHolder(RoomRankings);
  // Shared by the tab bar and the pager, which is what keeps the selected tab and the visible page
  // together.
  const pages = useController(() => new PagePosition());
  // `void` drops the promise: an effect may return nothing but a cleanup function.
  useEffect(() => void rankings.loadCategoryEntries(), [rankings]);
  // Used by the podium and by the rows of every list, so both close the sheet in the same way.
  const open = (user: UserProfile) => {
    onClose();
    openProfile(user);
  };
  const give = () => {
    onClose();
    openGifts();
  };
  return (
    <div class="ranking">
      <Podium onUserTap={open} />
      <div class="lists">
        <TabBar
          pages={pages}
          tabs={rankings.tabs.map(({ category }) => rankingTexts[category.name])}
          stretched
        />
        <Pager
          pages={pages}
          count={rankings.tabs.length}
          renderPage={(at) => <RankingPage ranking={rankings.tabs[at]!} onUserTap={open} onGive={give} />}
        />
      </div>
    </div>
  );
}

/**
 * Scales a length of the podium, whose design is 375 wide. On a low screen it leaves room for the list, on a narrow one
 * for its own texts.
 */
const scaled = (length: number) =>
  (length * Math.max(340, Math.min(cappedScreenWidth(), screenMetrics.value.height))) / 375;

/**
 * Lengths follow the smaller of screen width and height, but at least 340. At 390 by 844 the
 * height is 196 * 390 / 375, about 204; on a screen only 360 high it is about 188.
 */
function Podium({ onUserTap }: { onUserTap: (user: UserProfile) => void }) {
  const entries = useHolder(RoomRankings).podium.value;
  // The stand comes from the position in the list, while the numeral and the avatar size come from
  // the entry's `place`. Two people who share place 1 therefore stand on `place-1` and `place-2`,
  // both with a 1 and the largest avatar. Places without a person are filled with empty stands:
  // with one entry, `slice(1)` leaves 2 and 3. They are hidden from screen readers since they say
  // nothing.
  return (
    <div class="podium" style={{ height: scaled(196) }}>
      <Text as="h2" size="large" weight={600} align="center">
        {texts.ranking}
      </Text>
      {entries.slice(0, 3).map(({ user, place }, at) => (
        <Pressable key={user.id} class={`stand place-${at + 1}`} onPress={() => onUserTap(user)}>
          <DecoratedAvatar
            profile={user}
            size={scaled(place === 1 ? 62 : place === 2 ? 54 : 50)}
            masked={user.masked === true}
            podium={place}
          />
          <UserNameLine profile={user} masked={user.masked === true} size="medium" weight={600} />
          <b>{place}</b>
        </Pressable>
      ))}
      {[1, 2, 3].slice(entries.length).map((place) => (
        <div key={place} class={`stand place-${place}`} aria-hidden="true">
          <b>{place}</b>
        </div>
      ))}
    </div>
  );
}

interface RankingPageProps {
  /**
   * Brings its own list, own place and category, so a page depends on no other tab.
   */
  ranking: RoomRanking;
  onUserTap: (user: UserProfile) => void;
  onGive: () => void;
}

function RankingPage({ ranking, onUserTap, onGive }: RankingPageProps) {
  // `needsRefreshOnShow()` lets the ranking decide whether its loaded entries are still good
  // enough or have to be fetched again first. Rows are keyed by user id, so a person who changes
  // place keeps the same row.
  return (
    <div class="page">
      <RefreshList
        list={ranking.list}
        keyOf={({ user }) => user.id}
        renderItem={(entry) => <RankingRow entry={entry} onTap={() => onUserTap(entry.user)} />}
        refreshFirst={ranking.needsRefreshOnShow()}
        refreshDistance={30}
        empty={<EmptyStateView message={texts.noRanking} />}
      />
      <OwnRankBar ranking={ranking} onGive={onGive} />
    </div>
  );
}

function RankingRow({
  entry: { user, place, score },
  onTap,
}: {
  /**
   * `place` comes with the entry and is not the row's index. Up to 3 it is drawn as a medal. The
   * check is needed because `Medal` gives any place outside its table the third place's colours.
   */
  entry: CategoryUserEntry;
  onTap: () => void;
}) {
  // The flag may be absent, and the components below are given a plain boolean.
  const masked = user.masked === true;
  // Undefined while the room's details are not there, and for people who are not among its fans.
  // The row is drawn either way.
  const fan = useHolder(RoomStateHolder).detail.value?.fans.get(user.id);
  return (
    <Pressable class="row" onPress={onTap}>
      <b class="place">{place <= 3 ? <Medal place={place} /> : place}</b>
      <DecoratedAvatar profile={user} size={46} masked={masked} />
      <span class="who">
        <UserNameLine profile={user} masked={masked} size="body" weight={600} />
        <UserBadgeRow profile={user} fan={fan} masked={masked} oneLine />
      </span>
      <span class={place <= 3 ? 'score top' : 'score'}>
        <small>{texts.given}</small>
        <span style={{ fontFamily: figureFont }}>{formatWithCommas(score)}</span>
      </span>
    </Pressable>
  );
}

/** The signed-in person's own place, with a button to give more. */
function OwnRankBar({ ranking, onGive }: Pick<RankingPageProps, 'ranking' | 'onGive'>) {
  const own = ranking.own.value;
  // There is no bar until a reply has brought the person's own place.
  if (!own) return null;
  // The period's name, put into both the sentence for a ranked person and the one for an unranked
  // person.
  const list = rankingTexts[ranking.category.name];
  // A rank below 1 means not ranked: the server's text is shown, or the local sentence if that
  // text is null, and the score is left out. With rank 5, the score and the sentence with the rank
  // appear instead. The button is there in both cases.
  return (
    <div class="own">
      <span class="words">
        {own.rank < 1 ? (
          <Text size="large" weight={600} lines={2}>
            {own.text ?? fillText(texts.notRanked, { list })}
          </Text>
        ) : (
          <>
            <Text size="small" weight={500}>
              {texts.given}{' '}
              <RollingNumber value={own.score} style={{ fontSize: textSizes.body, fontWeight: 600 }} />
            </Text>
            <Text size="large" weight={600}>
              {fillText(texts.ownRank, { list, rank: own.rank })}
            </Text>
          </>
        )}
      </span>
      <Pressable class="give" onPress={onGive}>
        {texts.giveNow}
      </Pressable>
    </div>
  );
}
