/*
 * Draws the top of a person's page in three parts that take the same DetailViewState: the
 * crossfading pictures, the identity block with name and counts, and the small title for the bar.
 * Until viewData arrives, the pictures fall back to HillsArt and the other two parts draw nothing.
 * The photo addresses go from photoUrlsOf into a PhotoSlideshow, whose shownUrl signal decides
 * which picture is in front. The crossfade itself remembers the picture before that one, so that
 * both are in the page during the change.
 */
import { useLayoutEffect, useRef } from 'preact/hooks';
import type { DetailViewState } from '#account/people/profile_page_holder.ts';
import { formatLargeCount } from '#core/time_formats.ts';
import { PhotoStatus, type ProfileViewData } from '#data/people/profile_details.ts';
import { RouteName } from '#data/route_name.ts';
import { HillsArt } from '#screens/home/hills_art.tsx';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { DecoratedAvatar } from '#shared/people/decorated_avatar.tsx';
import { LiveAvatar } from '#shared/people/live_avatar.tsx';
import { useOpenRoomOf } from '#shared/people/use_people.ts';
import { UserIdButton } from '#shared/people/user_id_button.tsx';
import { UserNameLine } from '#shared/people/user_name_line.tsx';
import { IconButton } from '#ui_kit/controls/buttons.tsx';
import { prefersReducedMotion } from '#ui_kit/frame/reduced_motion.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { loadPicture } from '#ui_kit/pictures/load_picture.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { figureFont } from '#ui_kit/text/figures.ts';
import { PhotoSlideshow } from './photo_slideshow.ts';
import './profile_header.css';
import { texts } from './texts.ts';

/** The person's picture and photos. Others see only photos that have passed review. */
export function ProfileHeaderBackground({ state: { own, viewData } }: { state: DetailViewState }) {
  // An empty list stands both for a profile still loading and for one without a picture to show;
  // HillsArt covers the two cases alike.
  const urls = viewData ? photoUrlsOf(viewData, own) : [];
  return (
    <div class="profile-picture">
      <div class="photos">{urls.length > 0 ? <ProfilePhotoCrossfade urls={urls} /> : <HillsArt />}</div>
    </div>
  );
}

/**
 * The avatar comes first and is not filtered by status. With avatar a, a shown photo b and a photo
 * c in another status, the owner gets a, b, c and others get a, b. Without an avatar the list
 * starts at b.
 */
function photoUrlsOf({ profile, photos }: ProfileViewData, own: boolean): readonly string[] {
  const seen = own ? photos : photos.filter(({ status }) => status === PhotoStatus.shown);
  const urls = seen.map(({ url }) => url);
  return profile.avatarUrl ? [profile.avatarUrl, ...urls] : urls;
}

function ProfilePhotoCrossfade({ urls }: { urls: readonly string[] }) {
  const layer = useLayer();
  const show = useController(
    () =>
      new PhotoSlideshow(urls, {
        preload: loadPicture,
        // Asked through a function, so the slideshow gets the present answer at each call. Using
        // peek reads the covered state without making this component render again when it changes.
        resting: () => layer.covered.peek() || prefersReducedMotion(),
      }),
  );
  // The addresses are joined into one string because photoUrlsOf builds a new array on each
  // render; the array itself as a dependency would run the effect every time, even with equal
  // contents.
  useLayoutEffect(() => show.change(urls), [urls.join()]);

  const url = show.shownUrl.value;
  const shown = useRef<{ url: string; before?: string }>({ url });
  // Updated during the render, so the pair is right in the same pass. Going from a to b stores url
  // b and before a: a is drawn as leaving, b as entering. A later render with b still shown leaves
  // the pair alone, and the looks stay as they are. On the first render before is undefined, so
  // the first picture gets no entering look.
  if (shown.current.url !== url) shown.current = { url, before: shown.current.url };
  const { before } = shown.current;
  return (
    <>
      {before !== undefined && <Photo key={before} url={before} look="leaving" />}
      <Photo key={url} url={url} look={before === undefined ? '' : 'entering'} />
    </>
  );
}

function Photo({ url, look }: { url: string; look: string }) {
  return (
    <div class={`profile-photo ${look}`}>
      <RemoteImage src={url} height="100%" fit="cover" instead={<HillsArt />} eager />
    </div>
  );
}

/** The person's name and details, with their numbers of followers and followed people. */
export function ProfileIdentityBlock({ state: { own, viewData, underReview } }: { state: DetailViewState }) {
  const navigation = useNavigation();
  const openRoomOf = useOpenRoomOf();
  // This return has to stay below the hooks, which must run in the same order on every render,
  // with or without data.
  if (!viewData) return null;
  const { profile, hosting } = viewData;
  return (
    <div class="profile-identity">
      <div class="person">
        <LiveAvatar
          profile={profile}
          size={80}
          live={hosting === true}
          onOpenRoom={() => openRoomOf(profile.id)}
        />
        <div class="words">
          <div class="name">
            <UserNameLine profile={profile} size="heading" weight={600} />
            {underReview && <span class="review">{texts.underReview}</span>}
            {own && (
              <IconButton
                icon="edit"
                size={18}
                color={colors.greyText}
                label={texts.edit}
                onPress={() => void navigation.push(RouteName.profileEdit)}
              />
            )}
          </div>
          <UserIdButton id={profile.id} class="user-id">
            <span class="copy">{texts.copy}</span>
          </UserIdButton>
        </div>
      </div>
      <div class="counts">
        <Count count={profile.followerCount} label={texts.followers} />
        <Count count={profile.followingCount} label={texts.following} />
      </div>
    </div>
  );
}

function Count({ count, label }: { count: number | null; label: string }) {
  // A null count leaves out the number and its label together; a count of 0 is still shown.
  if (count === null) return null;
  return (
    <span>
      <b style={{ fontFamily: figureFont }}>{formatLargeCount(count)}</b>
      {label}
    </span>
  );
}

/** The person's name in the bar, once the header has scrolled away. */
export function ProfileCollapsedTitle({ state: { viewData } }: { state: DetailViewState }) {
  if (!viewData) return null;
  const { profile } = viewData;
  return (
    <div class="profile-title">
      <DecoratedAvatar profile={profile} size={36} badges={false} />
      <div>
        <UserNameLine profile={profile} size="medium" weight={600} />
        <UserIdButton id={profile.id} class="user-id" />
      </div>
    </div>
  );
}
