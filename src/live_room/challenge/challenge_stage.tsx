import type { ComponentChildren } from 'preact';
import { useCallback, useEffect, useRef } from 'preact/hooks';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { fillText } from '#core/text_table.ts';
import { formatSecondsAsClock } from '#core/time_formats.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { MediaRef } from '#data/media_ref.ts';
import { ChallengeResult } from '#data/rooms/room_challenge.ts';
import { EffectOverlay } from '#gifts/animation/effect_overlay.tsx';
import { useCovered } from '#media/video/use_out_of_sight.ts';
import { CatalogueMedia } from '#shared/catalogue/catalogue_media.tsx';
import { MaterialStore } from '#shared/catalogue/material_store.ts';
import { UserAvatarView } from '#shared/people/user_avatar_view.tsx';
import { AssetImage } from '#shared/remote_assets/asset_image.tsx';
import { RemoteAssetStore } from '#shared/remote_assets/remote_asset_store.ts';
import { AnimationMovieView } from '#ui_kit/animation/animation_movie_view.tsx';
import { moveNumber } from '#ui_kit/animation/move_number.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { Switcher } from '#ui_kit/frame/switcher.tsx';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { type Paint, Painter } from '#ui_kit/painting/painter.tsx';
import { type DuelSide, paintDuelSide } from '#ui_kit/painting/painters.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { useHelpingGifts } from '../contest/contest_gift_sheet.tsx';
import { ContestGivers } from '../contest/contest_givers.tsx';
import { useRules } from '../contest/contest_rules_panel.tsx';
import { HelpButton } from '../contest/help_button.tsx';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { useHasChanged } from '../state/use_has_changed.ts';
import { RoomMediaController } from '../video/room_media_controller.ts';
import './challenge_stage.css';
import type { CountdownTicker } from './countdown_ticker.ts';
import { HitEffect } from './hit_effect.ts';
import { RoomChallenge } from './room_challenge.ts';
import { texts } from './texts.ts';

const VERSUS = 'versus.mp4';
/** The kind of the strongest opponent. */
const CHIEF = 4;

/** Preloading waits until the room itself has loaded. */
const PRELOAD_DELAY_MS = 4000;
/** How much of the pictures the gift panel may cover, in pixels. */
const MAX_COVERED = 75;

/** The opponent's picture at the right half of the stage, with each hit. */
export function ChallengeStage() {
  const ticker = useHolder(RoomChallenge).ticker.value;
  const { top, bottom } = useHolder(RoomMediaController).halves.value;
  useOpponentMovies();
  return (
    <div class="challenge pictures" style={{ top, height: bottom - top }}>
      <Fading>{ticker && <Opponent ticker={ticker} />}</Fading>
    </div>
  );
}

/** Introduces the opponent of a challenge, and tells how it has ended. */
export function ChallengeSigns() {
  const { host } = useHolder(RoomStateHolder);
  const { ticker, result } = useHolder(RoomChallenge);
  const begins = useHasChanged(ticker.value);
  const ends = useHasChanged(result.value);
  const opponent = useOpponent(ticker.value);
  return (
    <div class="signs">
      {begins && ticker.value && (
        <EffectOverlay key={ticker.value.challenge.id} asset={VERSUS}>
          <div class="hosts below-title">
            <UserAvatarView profile={host.value} size={50} />
            {opponent && <RemoteImage src={opponent.avatarUrl} width={50} height={50} radius={25} />}
          </div>
        </EffectOverlay>
      )}
      {ends && result.value && <Outcome result={result.value} />}
    </div>
  );
}

/** Fades a part of the challenge in and out. */
function Fading({ children }: { children: ComponentChildren }) {
  const { ticker } = useHolder(RoomChallenge);
  return (
    <Switcher show={ticker.value?.challenge.id ?? 0} ms={300} fills>
      {children}
    </Switcher>
  );
}

/** Preloads the opponents' movies: a challenge starts without warning. */
function useOpponentMovies(): void {
  const { catalogue } = useHolder(MaterialCatalogStore);
  const materials = useHolder(MaterialStore);
  const opponents = catalogue.value?.eventKinds;
  useEffect(() => {
    const preload = async (movie: MediaRef) => {
      if (!(await materials.isMovieStored(movie))) (await materials.loadMovieFromMaterial(movie))?.release();
    };
    const timer = setTimeout(() => {
      for (const { movie } of opponents ?? []) if (movie) preload(movie).catch(() => {}); // the player loads it when needed
    }, PRELOAD_DELAY_MS);
    return () => clearTimeout(timer);
  }, [materials, opponents]);
}

function useOpponent(ticker: CountdownTicker | null) {
  const { catalogue } = useHolder(MaterialCatalogStore);
  return catalogue.value?.eventKinds.find(({ id }) => id === ticker?.challenge.opponentId);
}

function Opponent({ ticker }: { ticker: CountdownTicker }) {
  const opponent = useOpponent(ticker);
  return (
    <div class="opponent">
      {opponent && (
        <>
          <RemoteImage src={opponent.pictureUrl} height="100%" instead="" />
          <CatalogueMedia entry={{ movie: opponent.movie, imageUrl: null }} fit="cover" height="100%" />
        </>
      )}
      <Hits ticker={ticker} />
    </div>
  );
}

/** The title of the challenge, which opens its rules, and below it the opponent's name. */
export function ChallengeHeading() {
  const ticker = useHolder(RoomChallenge).ticker.value;
  return (
    <div class="challenge heading">
      <Fading>{ticker && <Heading ticker={ticker} />}</Fading>
    </div>
  );
}

function Heading({ ticker }: { ticker: CountdownTicker }) {
  const opponent = useOpponent(ticker);
  const { id, kind, level } = ticker.challenge;
  const showRules = useRules(texts.rules, id);
  return (
    <>
      <Pressable class="title" onPress={showRules}>
        {texts.title}
        <Icon name="info" size={12} />
      </Pressable>
      <b class="name">
        {opponent && <RemoteImage src={opponent.avatarUrl} width={27} height={27} radius={13.5} />}
        {fillText(texts.level, { name: kind === CHIEF ? texts.chief : texts.spirit, level })}
      </b>
    </>
  );
}

/** The time and the helpers at the left, the opponent's strength at the right, and a button to help between them. */
export function ChallengeBars() {
  const ticker = useHolder(RoomChallenge).ticker.value;
  const { halves } = useHolder(RoomMediaController);
  const openGifts = useHelpingGifts();
  const help = () => openGifts(screenMetrics.peek().height - halves.peek().bottom + MAX_COVERED);
  return (
    <div class="challenge bars">
      <Fading>
        {ticker && (
          <>
            <div class="side">
              <Icon name="clock" size={36} color="#8fd8ff" />
              <div>
                <TimeLeft ticker={ticker} />
                <ContestGivers givers={ticker.progress.value.helpers} seats={3} />
              </div>
            </div>
            <div class="opponent">
              <Strength ticker={ticker} />
            </div>
            <HelpButton label={texts.help} onPress={help} />
          </>
        )}
      </Fading>
    </div>
  );
}

function TimeLeft({ ticker }: { ticker: CountdownTicker }) {
  const left = ticker.remaining.value;
  const { total } = ticker.challenge;
  return <Bar label={texts.timeLeft} value={left} of={total} text={formatSecondsAsClock(left)} />;
}

function Strength({ ticker }: { ticker: CountdownTicker }) {
  const { left, strength } = ticker.progress.value;
  return <Bar label={texts.strength} value={left} of={strength} text={String(left)} opponent />;
}

/** Every gift weakens the opponent, and shows by how much. */
function Hits({ ticker }: { ticker: CountdownTicker }) {
  const { taken, number } = ticker.hit.value;
  const assets = useHolder(RemoteAssetStore);
  const materials = useHolder(MaterialStore);
  const effect = useController(() => new HitEffect(assets, materials));
  const covered = useCovered();
  const hit = useHasChanged(number) && taken > 0;
  useEffect(() => {
    if (hit && !covered) effect.play();
  }, [effect, number]);
  if (!hit) return null;
  return (
    <>
      <AnimationMovieView controller={effect.flash} />
      <b key={number} class="hit" aria-hidden="true">
        <Icon name="flame" size={20} filled />
        <span>−{taken}</span>
      </b>
    </>
  );
}

interface BarProps {
  label: string;
  value: number;
  of: number;
  /** The text on the bar. */
  text: string;
  opponent?: boolean;
}

const ownLook = { fromLeft: true, fill: ['#3f79ff', '#12aef6'], gloss: ['#bcfff4', 'rgb(255 249 249 / 0%)'] };
const opponentLook = {
  fromLeft: false,
  fill: ['#a667ff', '#ff5aa5'],
  gloss: ['rgb(255 255 255 / 45%)', 'rgb(255 255 255 / 0%)'],
};

function Bar({ label, value, of, text, opponent }: BarProps) {
  const share = useGliding(value / Math.max(1, of));
  const paint = useCallback<Paint<Omit<DuelSide, 'share'>>>(
    (canvas, area, side) => paintDuelSide(canvas, area, { ...side, share: share.value }),
    [share],
  );
  return (
    <div
      class="bar"
      role="meter"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={of}
      aria-valuenow={value}
    >
      <Painter paint={paint} input={{ ...(opponent ? opponentLook : ownLook), label: text }} />
    </div>
  );
}

/** Animates from each value to the next. */
function useGliding(value: number): ReadonlySignal<number> {
  const gliding = useRef(new ValueHolder(value)).current;
  useEffect(() => {
    const show = (next: number) => {
      gliding.value = next;
    };
    return moveNumber({ from: gliding.peek(), to: value, ms: 100, show });
  }, [gliding, value]);
  return gliding;
}

/** The result of the challenge: flies in, stays for a moment beside the host, and leaves. */
function Outcome({ result }: { result: ChallengeResult }) {
  const lost = result === ChallengeResult.lost;
  return (
    <div class="outcome" role="status">
      <AssetImage
        name={lost ? 'challenge_lost.webp' : 'challenge_won.webp'}
        width={121}
        height={95}
        alt={lost ? texts.lost : texts.won}
      />
    </div>
  );
}
