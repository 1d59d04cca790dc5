/** Each place's colours: the edge, then the face. */
const metals = [
  ['#e08a00', '#ffc53d'],
  ['#7f8ea3', '#c3cedb'],
  ['#a85a2a', '#e09a63'],
] as const;

/** The medal of the first three places. */
export function Medal({ place }: { place: number }) {
  const [edge, face] = metals[place - 1] ?? metals[2];
  return (
    <svg viewBox="0 0 20 21" width={20} height={21} role="img" aria-label={String(place)}>
      <path d="M4 0h4.5l3 7H7zM16 0h-4.5l-3 7H13z" fill="#a554f4" />
      <circle cx="10" cy="13" r="7.2" fill={face} stroke={edge} stroke-width="1.4" />
      <text
        x="10"
        y="16.8"
        fill="#fff"
        stroke={edge}
        stroke-width="1.6"
        paint-order="stroke"
        text-anchor="middle"
      >
        {place}
      </text>
    </svg>
  );
}
