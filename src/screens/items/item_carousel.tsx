import { useLayoutEffect, useRef } from 'preact/hooks';
import type { LabeledItem } from '#data/posts/labeled_item.ts';
import { moveNumber } from '#ui_kit/animation/move_number.ts';
import { followDrag } from '#ui_kit/controls/follow_drag.ts';
import { followWheel } from '#ui_kit/pager/follow_wheel.ts';
import './item_carousel.css';
import { ContentCoverCard, type ItemCardProps } from './item_cards.tsx';

interface ItemCarouselProps extends Pick<ItemCardProps, 'onPress'> {
  items: readonly LabeledItem[];
  height: number;
}

/** Rotation in degrees of the cards next to the middle one. */
const MAX_ANGLE = 30;
/** After a push, the cards glide on as far as they would move in this time at their speed. */
const GLIDE_MS = 150;
/** The curve of a spring that comes to rest without swinging back. */
const settle = (share: number) => 1 - (1 + 9.2 * share) * Math.exp(-9.2 * share);

/** An endless carousel of cards, which rotate as they move away from the middle. */
export function ItemCarousel({ items, height, onPress }: ItemCarouselProps) {
  const ring = useRef<HTMLDivElement>(null);
  /** Index of the card in the middle; a fraction while the cards move. */
  const position = useRef(0);
  const width = height * 0.75;
  const ids = items.map(({ id }) => id).join();
  const drawn = useRef(items);
  useLayoutEffect(() => {
    const before = drawn.current;
    drawn.current = items;
    // The card in the middle stays there when others have come.
    const middle = before.at(Math.round(position.current) % before.length);
    const place = items.findIndex(({ id }) => id === middle?.id);
    if (place >= 0) position.current = place;
    return turnByHand(ring.current as HTMLDivElement, position, width);
  }, [ids, width]);
  return (
    <div ref={ring} class="item-carousel" style={{ height }}>
      {items.map((item) => (
        <div key={item.id} style={{ width, marginLeft: -width / 2 }}>
          <ContentCoverCard item={item} onPress={onPress} />
        </div>
      ))}
    </div>
  );
}

function turnByHand(ring: HTMLElement, position: { current: number }, width: number): () => void {
  const cards = [...ring.children] as HTMLElement[];
  /** Position at the start of the drag. */
  let from = 0;
  let stop = () => {};

  const buttonOf = (card: HTMLElement | undefined) => card?.firstElementChild as HTMLElement;
  /** The Tab key leads to the card in the middle alone: the browser would scroll to the others, and move the page. */
  const openToTab = (next: number) => {
    for (const card of cards) buttonOf(card).tabIndex = -1;
    buttonOf(cards.at(next % cards.length)).tabIndex = 0;
  };
  const turnTo = (next: number) => {
    position.current = next;
    for (const [at, { style }] of cards.entries()) {
      const rounds = Math.round((at - next) / cards.length);
      const beside = at - next - rounds * cards.length;
      const aside = Math.min(1, Math.abs(beside));
      const angle = Math.min(1, Math.max(-1, -beside)) * MAX_ANGLE;
      style.visibility = Math.abs(beside) > 3 ? 'hidden' : '';
      style.transform = `translateX(${beside * width}px) perspective(1000px) rotateY(${angle}deg) scale(${1 - 0.08 * aside})`;
      style.opacity = String(1 - 0.3 * aside);
    }
  };
  const begin = Math.round(position.current);
  turnTo(begin);
  if (cards.length > 0) openToTab(begin);
  const glideTo = (to: number) => {
    openToTab(to);
    stop = moveNumber({ from: position.current, to, ms: 500, curve: settle, show: turnTo });
  };
  const unfollow = followDrag(ring, {
    axis: 'x',
    bothWays: true,
    canBegin: () => cards.length > 1,
    begun: () => {
      stop();
      from = position.current;
    },
    moved: ({ x }) => turnTo(from - x / width),
    ended: ({ x }, speed) => {
      glideTo(Math.round(from - (x + speed.x * GLIDE_MS) / width));
    },
  });
  const unfollowWheel = followWheel(ring, {
    axis: 'x',
    canTurn: () => cards.length > 1,
    turn(step) {
      stop();
      glideTo(Math.round(position.current) + step);
    },
  });
  const turnByKey = (event: KeyboardEvent) => {
    const step = event.key === 'ArrowRight' ? 1 : event.key === 'ArrowLeft' ? -1 : 0;
    if (step === 0 || cards.length < 2) return;
    event.preventDefault();
    stop();
    const next = Math.round(position.current) + step;
    buttonOf(cards.at(next % cards.length)).focus({ preventScroll: true });
    glideTo(next);
  };
  ring.addEventListener('keydown', turnByKey);
  return () => {
    stop();
    ring.removeEventListener('keydown', turnByKey);
    unfollow();
    unfollowWheel();
  };
}
