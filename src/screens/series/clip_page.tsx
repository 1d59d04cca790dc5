import { useEffect, useRef, useState } from 'preact/hooks';
import { Relations } from '#account/people/relations.ts';
import { AppSessionNotifier } from '#account/session/app_session.ts';
import { LatestOnly } from '#core/latest_only.ts';
import { fillText } from '#core/text_table.ts';
import { formatLargeCount } from '#core/time_formats.ts';
import type { ClipPost, SeriesClip } from '#data/posts/series.ts';
import { usePreparedVideo } from '#media/video/use_prepared_video.ts';
import { VideoView } from '#media/video/video_view.tsx';
import { useOpenProfile, useSetFollowed } from '#shared/people/use_people.ts';
import { UserAvatarView } from '#shared/people/user_avatar_view.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { DimmedActionOverlay } from '#ui_kit/feedback/dimmed_action_overlay.tsx';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { Center } from '#ui_kit/frame/layout.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer, useLayers } from '#ui_kit/layers/use_layers.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { useClipOffer } from './clip_offer.tsx';
import './clip_page.css';
import type { ClipLike } from './clip_like.ts';
import type { SeriesViewer } from './series_viewer.ts';
import { texts } from './texts.ts';

/** Height of the texts at the bottom of a clip. */
const WORDS_HEIGHT = 110;

interface ClipPageProps {
  clip: SeriesClip;
  viewer: SeriesViewer;
  /** Whether the page is in sight, not preloaded next to the visible one. */
  active: boolean;
  onStarted: () => void;
  onEnded: () => void;
}

/** The page of one clip: its video, or the price to unlock it. */
export function ClipPage({ clip, viewer, active, ...events }: ClipPageProps) {
  const [post, setPost] = useState(() => viewer.postIfHere(clip.id));
  const [failure, setFailure] = useState<unknown>();
  const loads = useController(() => new LatestOnly());
  const load = async () => {
    const turn = loads.begin(); // an answer from before the payment may come after it
    setFailure(undefined);
    await viewer.post(clip.id).then(
      (loaded) => turn.current && setPost(loaded),
      (error) => turn.current && setFailure(error),
    );
  };
  // A purchase replaces the clip. Its `unlocked` may stay the same: it was true if the clip was free until recently.
  useEffect(() => void load(), [clip]);
  useEffect(() => {
    if (active && failure !== undefined) void load(); // the network may be back
  }, [active]);
  if (failure !== undefined) {
    return (
      <Center height="100%">
        <EmptyStateView message={failureText(failure) || texts.clipFailed} action={load} />
      </Center>
    );
  }
  if (!post) {
    return (
      <div class="clip-page">
        <RemoteImage src={clip.coverUrl} height="100%" fit="contain" eager />
        <Waiting />
      </div>
    );
  }
  return <Post key={post.clipId} post={post} clip={clip} viewer={viewer} active={active} {...events} />;
}

const Waiting = () => (
  <div class="waiting">
    <Spinner />
  </div>
);

function Post({ post, clip, viewer, active, onStarted, onEnded }: ClipPageProps & { post: ClipPost }) {
  const layers = useLayers();
  const offer = useClipOffer(viewer);
  const like = viewer.likeOf(post);
  const [seeking, setSeeking] = useState(false);
  const [plays, setPlays] = useState(false);
  // After a payment the clip is unlocked at once, and its video comes with the next post.
  const locked = post.videoUrl === null && !clip.unlocked;
  usePreparedVideo(post.videoUrl, `clip ${post.clipId}`);
  const free = useLayer().onTop.value; // another page may have opened before the answer came
  const offered = useRef(false);
  useEffect(() => {
    if (!active || !locked) offered.current = false;
    else if (free && !offered.current) {
      offered.current = true;
      void offer(clip, post, { unasked: true });
    }
  }, [active, locked, free]);
  useEffect(() => {
    if (!active) setPlays(false); // the video starts again when the person comes back to it
  }, [active]);
  const toggleLike = (wanted?: boolean) =>
    void like.toggle(wanted).catch((error) => layers.toast(failureText(error)));
  return (
    <div class={locked ? 'clip-page locked' : 'clip-page'}>
      <RemoteImage
        src={clip.coverUrl}
        height="100%"
        fit={locked ? 'cover' : 'contain'}
        eager
        style={{ filter: locked ? 'blur(12px)' : '', visibility: active && plays ? 'hidden' : '' }}
      />
      {locked ? (
        <DimmedActionOverlay
          layerText={post.author.displayName ?? texts.nobody}
          title={texts.locked}
          label={texts.unlock}
          onAction={() => free && void offer(clip, post)} // the offer may have just opened by itself
          above={WORDS_HEIGHT}
        />
      ) : post.videoUrl === null ? (
        <Waiting />
      ) : (
        active && (
          <div class="video">
            <VideoView
              address={post.videoUrl}
              id={`clip ${post.clipId}`}
              onSeeking={setSeeking}
              onPlaying={() => {
                if (!plays) onStarted();
                setPlays(true);
              }}
              onEnded={onEnded}
              onDoubleTap={() => toggleLike(true)}
            />
          </div>
        )
      )}
      <div class="over" style={{ opacity: seeking ? 0 : 1 }} inert={seeking}>
        <div class="words">
          {clip.title && (
            <Text size="large" weight={600} color="#fff" lines={1}>
              {clip.title}
            </Text>
          )}
          <Text size="body" weight={500} color="#fff" lines={3}>
            {`${fillText(texts.clipNumber, { number: clip.number })} · ${post.author.displayName ?? texts.nobody}`}
          </Text>
        </div>
        <div class="actions">
          <Author post={post} />
          <LikeButton like={like} onPress={() => toggleLike()} />
        </div>
      </div>
    </div>
  );
}

function Author({ post: { author } }: { post: ClipPost }) {
  const own = useHolder(AppSessionNotifier).userId === author.id;
  const { followed } = useHolder(Relations).current(author);
  const setFollowed = useSetFollowed();
  const openProfile = useOpenProfile();
  return (
    <div class="author">
      <UserAvatarView profile={author} size={48} onPress={() => openProfile(author)} />
      {!own && followed !== null && (
        <Pressable
          class={followed ? 'follow followed' : 'follow'}
          label={fillText(texts.followAuthor, { name: author.displayName ?? '' })}
          pressed={followed}
          onPress={() => setFollowed(author.id, !followed)}
        >
          <Icon name={followed ? 'check' : 'plus'} size={13} color="#fff" />
        </Pressable>
      )}
    </div>
  );
}

function LikeButton({ like, onPress }: { like: ClipLike; onPress: () => void }) {
  const { liked, count } = like.liking.value;
  return (
    <Pressable class={liked ? 'like liked' : 'like'} label={texts.like} pressed={liked} onPress={onPress}>
      <Icon name="heart" size={34} filled color={liked ? colors.accent : '#fff'} />
      <Text size="small" color="#fff" lines={1}>
        {count > 0 ? formatLargeCount(count) : texts.like}
      </Text>
    </Pressable>
  );
}
