import type { ComponentChildren } from 'preact';
import { useEffect, useState } from 'preact/hooks';
import type { DecorationStyle } from '#data/people/current_user_profile.ts';
import { loadPicture } from '#ui_kit/pictures/load_picture.ts';
import './decorated_text.css';
import { usePauseOutOfSight } from '#ui_kit/frame/use_pause_out_of_sight.ts';

interface DecoratedTextProps {
  children: string;
  /** Without one the text stays plain. */
  decoration: DecorationStyle | null | undefined;
}

/** A text in earned colours, which may be animated, and in an optional frame of pictures. */
export function DecoratedText({ children, decoration }: DecoratedTextProps) {
  if (!decoration) return <>{children}</>;
  const colors = decoration.colors.flatMap((color) => parseHexColour(color) ?? []);
  if (colors.length === 0 || !children) return <>{children}</>;
  const canFlow = CSS.supports('-webkit-mask-clip', 'text');
  const Words = canFlow && decoration.animated && colors.length > 1 ? FlowingWords : StillWords;
  const text = <Words colors={colors}>{withEmoji(children)}</Words>;
  // The first three of a set's six pictures make the frame: left end, middle, right end.
  const [left, middle, right] = decoration.imageUrls?.length === 6 ? decoration.imageUrls : [];
  if (!left || !middle || !right) return text;
  const insets = [decoration.leftInset, decoration.rightInset] as const;
  return (
    <Frame key={left} pictures={[left, middle, right]} insets={insets} color={colors[0]}>
      {text}
    </Frame>
  );
}

/** `\p{RGI_Emoji}` says the same, but a browser takes 200 ms to prepare it. */
const emoji =
  /((?:\p{Emoji_Presentation}|\p{Emoji}[\ufe0f\p{Emoji_Modifier}]|\u200d\p{Emoji}\ufe0f?|[\u20e3\u{e0020}-\u{e007f}])+)/u;

/** Wraps emoji, which keep their own colours. */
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

const StillWords = ({ colors, children }: WordsProps) => (
  <span class="colored-text" style={{ '--colors': gradient(colors) }}>
    {children}
  </span>
);

function FlowingWords({ colors, children }: WordsProps) {
  const words = usePauseOutOfSight<HTMLSpanElement>();
  // The colours are repeated, so that the animation loops without a seam.
  const around = gradient([...colors, ...colors, colors[0]!]);
  return (
    <span ref={words} class="flowing-text" style={{ '--colors': around }}>
      {children}
    </span>
  );
}

/** `0 0` makes a gradient of a single colour valid. */
const gradient = (colors: readonly string[]) =>
  `linear-gradient(90deg, ${colors.join(', ')}${colors.length > 1 ? '' : ' 0 0'})`;

/** Reads `#RRGGBB` or `#AARRGGBB`, with or without the `#`. Returns null for anything else. */
export function parseHexColour(text: string): string | null {
  const [, alpha = 'ff', color] = /^#?([\da-f]{2})?([\da-f]{6})$/i.exec(text) ?? [];
  return color === undefined ? null : `#${color}${alpha}`.toLowerCase();
}

/** The height that the frame's pictures were drawn for. */
const DRAWN_HEIGHT = 61.5;

interface FrameProps {
  pictures: readonly [string, string, string];
  insets: readonly [number | null, number | null];
  /** The colour of the ellipsis where the text is cut. */
  color: string | undefined;
  children: ComponentChildren;
}

/** Appears once all its pictures have loaded. Until then, and if one fails, only the text is shown. */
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
