import { useSignalEffect } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useRef } from 'preact/hooks';
import type { ReadonlySignal } from '#core/value_holder.ts';
import { useDrag } from '../controls/follow_drag.ts';
import { Icon } from '../controls/icon.tsx';
import type { ListEnds, RefreshPhase } from './list_ends.ts';
import './refresh_list.css';
import { Spinner } from '../feedback/spinner.tsx';
import { texts } from '../texts.ts';

/** A spring of mass 1, stiffness 2000 and damping 50. */
const SPRING = '350ms linear(0, 0.5466, 1.0478, 1.1088, 1.0277, 0.9874, 0.99, 0.9991, 1, 1.0008, 0.9999, 1)';

interface RefreshFrameProps {
  ends: Pick<ListEnds<unknown>, 'canPull' | 'pull' | 'letGo' | 'offset' | 'refreshPhase'>;
  /** The content does not move down for the refresh indicator. */
  clamping?: boolean;
  children: ComponentChildren;
}

/** Adds pull-to-refresh, with an indicator, to the scrolling content inside. */
export function RefreshFrame({ ends, clamping, children }: RefreshFrameProps) {
  const frame = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const sign = useRef<HTMLDivElement>(null);
  useDrag(frame, {
    axis: 'y',
    canBegin: () => ends.canPull, // also during a refresh, or the pull would close the sheet around the list
    moved: ({ y }) => ends.pull(y),
    ended({ y }) {
      ends.pull(y); // a cancelled drag is back at 0, and does not refresh
      ends.letGo();
    },
  });
  useSignalEffect(() => {
    const held = ends.refreshPhase.value === 'pulling' || ends.refreshPhase.value === 'ready';
    const transform = ends.offset.value ? `translateY(${ends.offset.value}px)` : '';
    for (const part of clamping ? [sign] : [sign, content]) {
      if (!part.current) continue;
      part.current.style.transition = held ? 'none' : `transform ${SPRING}`;
      part.current.style.transform = transform;
    }
  });
  return (
    <div ref={frame} class={clamping ? 'refresh-list clamping' : 'refresh-list'}>
      <div ref={sign} class="refresh-sign">
        <Sign phase={ends.refreshPhase} />
      </div>
      <div ref={content} class="content">
        {children}
      </div>
    </div>
  );
}

const signTexts: Record<RefreshPhase, string> = {
  rest: '',
  pulling: texts.pullToRefresh,
  ready: texts.letGoToRefresh,
  refreshing: texts.refreshing,
  success: texts.refreshed,
  failure: texts.refreshFailed,
};

function Sign({ phase: current }: { phase: ReadonlySignal<RefreshPhase> }) {
  const resting = current.value === 'rest';
  const last = useRef(current.value);
  if (!resting) last.current = current.value; // the text stays while the indicator slides away
  const phase = last.current;
  return (
    <div class={resting ? 'words' : 'words shown'} role="status">
      {(phase === 'pulling' || phase === 'ready') && (
        <Icon name="down" size={16} style={{ transform: phase === 'ready' ? 'rotate(180deg)' : undefined }} />
      )}
      {phase === 'refreshing' && <Spinner size={16} stroke={2} />}
      {phase === 'success' && <Icon name="check" size={16} />}
      {signTexts[phase]}
    </div>
  );
}
