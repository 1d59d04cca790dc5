/*
 * Offers the room's current box as a button and opens a dialog that counts down to it and claims
 * it. Both parts read the state of `ClaimCountdownHolder`, but the dialog stays with the box it
 * was opened for. A tap runs the claim; success passes to `celebrate`, which reloads the finds,
 * swells the card, closes the dialog and shows a toast. The wallet is reloaded after a failed
 * claim as well.
 */
import { useRef, useState } from 'preact/hooks';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { delay } from '#core/delay.ts';
import type { ClaimableItem } from '#data/rooms/room_events.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { prefersReducedMotion } from '#ui_kit/frame/reduced_motion.ts';
import { Switcher } from '#ui_kit/frame/switcher.tsx';
import { colors, shade } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer, useLayers } from '#ui_kit/layers/use_layers.ts';
import { BoxFinds } from './box_finds.ts';
import { ClaimCountdownHolder } from './claim_countdown.ts';
import { texts } from './texts.ts';
import './timed_box.css';

/** A button with the countdown to the room's next box. */
export function TimedBoxButton() {
  const { item, secondsLeft } = useHolder(ClaimCountdownHolder).state.value;
  const layers = useLayers();
  const open = (box: ClaimableItem) =>
    void layers.dialog(() => <TimedBoxDialog box={box} />, {
      barrier: shade(40),
      label: texts.title,
    });
  // Seconds above 99 show as 99, 150 for example. The number is keyed by its value, so a new
  // element replaces it with each change.
  return (
    <Switcher show={item !== null} how="pop" ms={250}>
      {item && (
        <Pressable class="timed-box" label={texts.title} onPress={() => open(item)}>
          <BoxArt />
          {secondsLeft === null ? (
            <b>{texts.open}</b>
          ) : (
            <b class="pulsing">
              <i key={secondsLeft}>{Math.min(secondsLeft, 99)}</i>
            </b>
          )}
        </Pressable>
      )}
    </Switcher>
  );
}

function BoxArt() {
  return (
    <svg viewBox="0 0 52 52" aria-hidden="true">
      <rect x="7" y="19" width="38" height="27" rx="5" fill="#d92f36" />
      <rect x="4" y="13" width="44" height="11" rx="4" fill="#f2474a" />
      <path d="M22.5 13h7v33h-7z" fill={colors.gold} />
      <path
        d="M26 13C20 3 10 6 14 12M26 13c6-10 16-7 12-1"
        fill="none"
        stroke={colors.gold}
        stroke-width="3.5"
      />
    </svg>
  );
}

/**
 * Serves as the animation's length and as the wait before the dialog closes; the two must agree,
 * or the swelling is cut off or the card lingers.
 */
const SWELL_MS = 600;

/** The card swells and settles a little smaller. It stays so while the dialog closes. */
function swell(card: Element): void {
  const { transform } = getComputedStyle(card); // the tap may still press it
  const swollen = { transform: 'scale(1.08)', offset: 0.4 };
  const settled = { transform: 'scale(0.95)' };
  card.animate([{ transform }, swollen, settled], {
    duration: SWELL_MS,
    easing: 'ease-in-out',
    fill: 'forwards',
  });
}

/** The filled share of the ring. It is one second ahead of the clock, so that it is full when the box opens. */
export function boxProgress(secondsLeft: number, total: number): number {
  // With 10 of 10 left the share is 0.1, with 1 left it is 1. At 0 the formula gives 1.1, hence
  // the upper limit. A total of 0 means that no countdown was seen, and the ring is full.
  return total > 0 ? Math.min(Math.max(1 - (secondsLeft - 1) / total, 0), 1) : 1;
}

/** A dialog that counts down to the box and then opens it on a tap. */
function TimedBoxDialog({ box }: { box: ClaimableItem }) {
  const boxes = useHolder(ClaimCountdownHolder);
  const finds = useHolder(BoxFinds);
  const wallet = useHolder(WalletStore);
  const layer = useLayer();
  const layers = useLayers();
  const run = useRunAction();
  const card = useRef<HTMLButtonElement | null>(null);
  // The longest time left that this dialog has seen, which is the whole of the ring. It is a ref
  // because it is raised during rendering and needs no further render.
  const total = useRef(0);
  const [claimed, setClaimed] = useState(false);
  const { item, secondsLeft } = boxes.state.value;
  // Zero also when the holder shows another box. After a refusal this box is sorted last, and the
  // card must stay open to a new try.
  const left = item?.itemId === box.itemId ? (secondsLeft ?? 0) : 0;
  total.current = Math.max(total.current, left);
  const shut = left > 0;

  const celebrate = async () => {
    // Set first, so that taps during the 600 ms before closing do not claim again.
    setClaimed(true);
    finds.reload();
    if (card.current && !prefersReducedMotion()) swell(card.current);
    await delay(SWELL_MS);
    layer.close();
    layers.toast(texts.inWallet);
  };
  const claim = () => {
    // `aria-disabled` does not stop clicks, so the handler has to.
    if (shut || claimed) return;
    // `finally` passes a rejection on, so `run` still learns of the failure.
    void run(
      () => boxes.claim(box).finally(() => void wallet.reloadAndNotify()), // even after the person has left the room
      () => void celebrate(),
    );
  };
  // A `pathLength` of 1 puts the circle's dashes on the same scale from 0 to 1 as `--progress`.
  return (
    <div class="timed-box-dialog">
      <button ref={card} type="button" class="card" onClick={claim} aria-disabled={shut || claimed}>
        <span class="label">{texts.label}</span>
        <span class="title">{texts.title}</span>
        <span class="ring" style={{ '--progress': boxProgress(left, total.current) }}>
          <svg viewBox="0 0 154 154" aria-hidden="true">
            <circle cx="77" cy="77" r="75.5" />
            <circle class="progress" cx="77" cy="77" r="75.5" pathLength="1" />
          </svg>
          <span class="lid">
            <Icon name={shut ? 'clock' : 'gift'} size={28} />
            <b>{claimed ? texts.claimed : shut ? texts.waiting : texts.open}</b>
            <small>{shut ? texts.soon : texts.ready}</small>
          </span>
        </span>
        <span class="status">{claimed ? texts.claimed : shut ? texts.stay : texts.tapToOpen}</span>
      </button>
      <Pressable class="close" label={texts.close} onPress={() => layer.close()}>
        <Icon name="close" size={16} />
      </Pressable>
    </div>
  );
}
