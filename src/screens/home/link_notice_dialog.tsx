/*
 * Shows a card with a picture, a short text and a button that opens the given link, and below it a
 * button that just closes. The dialog keeps no state: whoever renders it passes close and takes it
 * away.
 */
import { useId } from 'preact/hooks';
import { useOpenLink } from '#shared/links/open_link.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import './link_notice_dialog.css';
import { PopupCloseButton } from './popup_close_button.tsx';
import { texts } from './texts.ts';

/** Asks whether to open a page that the service recommends. */
export function LinkNoticeDialog({ link, close }: { link: string; close: () => void }) {
  // The result matters: close runs only if openLink returns something truthy, so a link that was
  // not opened leaves the dialog up.
  const openLink = useOpenLink();
  // The empty divs are spacers with weights 5, 5 and 2, which place the card above the close
  // button and keep that button off the bottom edge.
  return (
    <div class="popup-column link-notice">
      <div style={{ flex: 5 }} />
      <div class="link-notice-card">
        <LanternsArt />
        {texts.noticeText}
        <br />
        <Pressable onPress={() => openLink(link) && close()}>{texts.openNotice}</Pressable>
      </div>
      <div style={{ flex: 5 }} />
      <PopupCloseButton onPress={close} />
      <div style={{ flex: 2 }} />
    </div>
  );
}

/** Picture of three red lanterns under an evening sky. */
function LanternsArt() {
  // One id with three suffixes serves the sky, paper and glow gradients.
  const id = useId();
  // Centre and scale of each lantern, whose shapes are drawn around the origin. The cords begin
  // 100 units above the centre, which is outside the picture even for the middle one: 62 - 100 *
  // 1.15 = -53. So they seem to hang from beyond the top edge. Each x also serves as the key and
  // must differ.
  const lanterns = [
    { x: 62, y: 44, size: 0.8 },
    { x: 154, y: 62, size: 1.15 },
    { x: 246, y: 40, size: 0.8 },
  ];
  return (
    <svg viewBox="0 0 308 164" aria-hidden="true">
      <defs>
        <linearGradient id={`${id}-sky`} x1="0" y1="0" x2="0" y2="1">
          <stop offset="0" stop-color="#b3201f" />
          <stop offset="1" stop-color="#f28a4b" />
        </linearGradient>
        <linearGradient id={`${id}-paper`} x1="0" y1="0" x2="1" y2="0">
          <stop offset="0" stop-color="#d91c1c" />
          <stop offset="0.5" stop-color="#ff6a45" />
          <stop offset="1" stop-color="#d91c1c" />
        </linearGradient>
        <radialGradient id={`${id}-glow`}>
          <stop offset="0" stop-color="#ffe0a3" stop-opacity="0.75" />
          <stop offset="1" stop-color="#ffe0a3" stop-opacity="0" />
        </radialGradient>
      </defs>
      <path d="M0 0h308v140q-154 44-308 0z" fill={`url(#${id}-sky)`} />
      {lanterns.map(({ x, y, size }) => (
        <g key={x} transform={`translate(${x} ${y}) scale(${size})`}>
          <path d="M0 -100V-22" stroke="#ffd98c" stroke-width="1.5" />
          <circle r="58" fill={`url(#${id}-glow)`} />
          <ellipse rx="30" ry="24" fill={`url(#${id}-paper)`} />
          <path
            d="M-11 -22.5q-12 22.5 0 45M11 -22.5q12 22.5 0 45M0 -24v48"
            stroke="#ffd98c"
            stroke-opacity="0.55"
            fill="none"
          />
          <path d="M-12 -27h24v5h-24zM-12 22h24v5h-24z" fill="#ffd98c" />
          <path d="M0 27v20M-4 27v15M4 27v15" stroke="#ffd98c" stroke-width="1.5" stroke-linecap="round" />
        </g>
      ))}
    </svg>
  );
}
