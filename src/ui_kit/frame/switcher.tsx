import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { prefersReducedMotion } from './reduced_motion.ts';

interface SwitcherProps {
  /** A new value starts the change to the new content. */
  show: string | number | boolean;
  children?: ComponentChildren;
  /** How the new content enters. The old content leaves in the reverse way, unless `exits` has another. */
  how?: keyof typeof entrances;
  ms?: number;
  /** The content fills the area. By default it is centred at its own size. */
  fills?: boolean;
}

const entrances = {
  fade: { opacity: 0 },
  scale: { opacity: 0, transform: 'scale(0.9)' },
  /** Grows a little too large first. */
  pop: { opacity: 0, transform: 'scale(0)', easing: 'cubic-bezier(0.175, 0.885, 0.32, 1.275)' },
  up: { opacity: 0, transform: 'translateY(16px)' },
  fromLeft: { opacity: 0, transform: 'translateX(-100%)' },
  fromRight: { opacity: 0, transform: 'translateX(100%)' },
} satisfies Record<string, Keyframe>;

/** Shrinks towards the left edge, which stays in its place. */
const exits: Partial<Record<keyof typeof entrances, Keyframe>> = {
  fromLeft: { opacity: 0, transform: 'translateX(-50%) scaleX(0)' },
};

interface Shown extends Pick<SwitcherProps, 'show' | 'children'> {
  readonly turn: number;
}

/** Animates from the old content to the new, which overlap meanwhile. */
export function Switcher({ show, children, how = 'fade', ms = 200, fills }: SwitcherProps) {
  const [, draw] = useState(0);
  const faces = useRef<readonly Shown[]>([]);
  const top = faces.current.at(-1);
  const before = top?.show === show ? faces.current.slice(0, -1) : faces.current;
  const turn = top === undefined ? 0 : top.show === show ? top.turn : top.turn + 1;
  faces.current = [...before, { show, children, turn }];

  const drop = (gone: number) => {
    faces.current = faces.current.filter((face) => face.turn !== gone);
    draw((drawn) => drawn + 1);
  };
  return (
    <div
      style={{
        display: 'grid',
        ...(fills ? { flex: '1 1 0%', height: '100%', minHeight: 0 } : { placeItems: 'center' }),
      }}
    >
      {faces.current.map((face) => (
        <Face
          key={face.turn}
          how={how}
          ms={ms}
          comes={face.turn > 0}
          leave={face.turn === turn ? undefined : () => drop(face.turn)}
        >
          {face.children}
        </Face>
      ))}
    </div>
  );
}

interface FaceProps extends Required<Pick<SwitcherProps, 'how' | 'ms'>> {
  comes: boolean;
  /** Set when the content must leave. Called once it has faded out. */
  leave?: () => void;
  children: ComponentChildren;
}

function Face({ how, ms, comes, leave, children }: FaceProps) {
  const element = useRef<HTMLDivElement>(null);
  const leaving = leave !== undefined;
  useLayoutEffect(() => {
    if (!comes && !leaving) return;
    const moves = prefersReducedMotion() ? 'fade' : how;
    const away = (leaving && exits[moves]) || entrances[moves];
    const there = { opacity: 1, transform: 'none' };
    const movement = element.current?.animate(leaving ? [there, away] : [away, there], {
      duration: ms,
      easing: 'ease-out',
      fill: leaving ? 'forwards' : 'none',
    });
    movement?.finished.then(leave, () => {}); // rejects when the content leaves before it has fully entered
    return () => movement?.cancel();
  }, [leaving]);
  return (
    <div ref={element} inert={leaving} style={{ gridArea: '1 / 1', minWidth: 0, minHeight: 0 }}>
      {children}
    </div>
  );
}
