import type { ComponentChildren } from 'preact';
import { useEffect, useState } from 'preact/hooks';
import type { DecorationStyle } from '#data/current_user_profile.ts';
import { loadPicture } from './load_picture.ts';
import './decorated_text.css';
import { useMovingInSight } from './moving_in_sight.ts';

interface DecoratedTextProps {
  children: string;
  /** None leaves the text as it is. */
  decoration: DecorationStyle | null | undefined;
}

/** Some words in earned colours, which may flow through them, and in a frame of pictures. */
export function DecoratedText({ children, decoration }: DecoratedTextProps) {
  if (!decoration) return <>{children}</>;
  const colors = decoration.colors.flatMap((color) => parseHexColour(color) ?? []);
  const Words = decoration.animated && colors.length > 1 ? FlowingWords : StillWords;
  const text = <Words colors={colors}>{colors.length > 1 ? withEmoji(children) : children}</Words>;
  // Of the six pictures of a set the first three make the frame: left end, middle, right end.
  const [left, middle, right] = decoration.imageUrls?.length === 6 ? decoration.imageUrls : [];
  if (!left || !middle || !right) return text;
  const insets = [decoration.leftInset, decoration.rightInset] as const;
  return (
    <Frame key={left} pictures={[left, middle, right]} insets={insets} color={colors[0]}>
      {text}
    </Frame>
  );
}

const emoji = /(\p{RGI_Emoji}+)/v;

/** Emoji have colours of their own and keep them. */
const withEmoji = (text: string) =>
  text.split(emoji).map((part, at) =>
    at % 2 === 1 ? (
      <span key={at} class="emoji">
        {part}
      </span>
    ) : (
      part
    ),
  );

interface WordsProps {
  colors: readonly string[];
  children: ComponentChildren;
}

function StillWords({ colors, children }: WordsProps) {
  const [color] = colors;
  if (colors.length < 2) return <span style={{ color }}>{children}</span>;
  return (
    <span class="colored-text" style={{ backgroundImage: gradient(colors) }}>
      {children}
    </span>
  );
}

function FlowingWords({ colors, children }: WordsProps) {
  const words = useMovingInSight<HTMLSpanElement>();
  // Twice over, so that the colours come round without a seam.
  const around = gradient([...colors, ...colors, colors[0]!]);
  return (
    <span ref={words} class="flowing-text" style={{ '--colors': around }}>
      {children}
    </span>
  );
}

const gradient = (colors: readonly string[]) => `linear-gradient(90deg, ${colors.join(', ')})`;

/** `#RRGGBB` or `#AARRGGBB`, the mark may be missing; null for anything else. */
export function parseHexColour(text: string): string | null {
  const [, alpha = 'ff', color] = /^#?([\da-f]{2})?([\da-f]{6})$/i.exec(text) ?? [];
  return color === undefined ? null : `#${color}${alpha}`.toLowerCase();
}

/** The frame's pictures were drawn for a text in this size of frame. */
const DRAWN_HEIGHT = 61.5;

interface FrameProps {
  pictures: readonly [string, string, string];
  insets: readonly [number | null, number | null];
  /** Of the dots where the text is cut. */
  color: string | undefined;
  children: ComponentChildren;
}

/** It appears when all of it is here; until then, or when a part cannot be had, the text stands alone. */
function Frame({ pictures, insets, color, children }: FrameProps) {
  const [ready, setReady] = useState(false);
  useEffect(() => {
    let wanted = true;
    Promise.all(pictures.map(loadPicture)).then(
      () => wanted && setReady(true),
      () => {},
    );
    return () => {
      wanted = false;
    };
  }, []);
  if (!ready) return <>{children}</>;
  const [left, middle, right] = pictures;
  const inset = (length: number | null) => `calc(var(--frame) * ${Math.max(length ?? 0, 0) / DRAWN_HEIGHT})`;
  const [start, end] = insets;
  return (
    <span class="framed-text">
      <span class="frame">
        <img src={left} alt="" />
        <span style={{ backgroundImage: `url(${JSON.stringify(middle)})` }} />
        <img src={right} alt="" />
      </span>
      <span class="words" style={{ color, marginLeft: inset(start), marginRight: inset(end) }}>
        {children}
      </span>
    </span>
  );
}
