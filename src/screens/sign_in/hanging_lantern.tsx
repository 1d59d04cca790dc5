/*
 * Draws a decorative lantern as inline SVG: cord, body filled with a vertical gradient, ribs, caps
 * and tassel. It takes no input, and screen readers skip the drawing.
 */
import { useId } from 'preact/hooks';
import './hanging_lantern.css';

/** A lantern that hangs from the top edge. */
export function HangingLantern() {
  // The fill finds its gradient by id, and ids count for the whole document. A fixed id would make
  // two lanterns on one page share the first one's gradient.
  const id = useId();
  return (
    <div class="hanging-lantern">
      <svg viewBox="0 0 78 150" aria-hidden="true" fill="none">
        <defs>
          <linearGradient id={id} x1="0" y1="0" x2="0" y2="1">
            <stop offset="0" stop-color="#ffe9ba" />
            <stop offset="0.5" stop-color="#ffbd72" />
            <stop offset="1" stop-color="#f0714f" />
          </linearGradient>
        </defs>
        <path d="M39 0v54" stroke="#1c1620" stroke-width="2" />
        <path d="M22 62h34l7 12v36l-7 12H22l-7-12V74z" fill={`url(#${id})`} />
        <path
          d="M29 62l-3 12v36l3 12M49 62l3 12v36l-3 12M15 74h48M15 110h48"
          stroke="#a8492f"
          stroke-width="1.4"
          opacity="0.55"
        />
        <path d="M18 62l8-9h26l8 9zM20 122h38l-5 6H25z" fill="#2a1b25" />
        <path d="M39 128v8" stroke="#d8543f" stroke-width="1.5" />
        <path d="M36.5 136h5l1.5 13h-8z" fill="#d8543f" />
      </svg>
    </div>
  );
}
