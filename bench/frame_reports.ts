import type { CDPSession } from 'playwright-core';

/** Chromium's own report on a frame. */
interface FrameReport {
  readonly frame_sequence: number;
  readonly state: string;
  readonly scroll_state: string;
  readonly has_missing_content: boolean;
  readonly affects_smoothness: boolean;
}

interface Frame {
  /** It did not appear in time. */
  readonly late: boolean;
  /** It was late, or an animation did not advance in it. */
  readonly jerky: boolean;
  readonly blank: boolean;
}

/** Records the frames that the screen shows while `action` runs. */
export async function recordFrames(
  session: CDPSession,
  action: () => Promise<unknown>,
  concerns = ({ state }: FrameReport) => state !== 'STATE_NO_UPDATE_DESIRED',
): Promise<readonly Frame[]> {
  const frames = new Map<number, Frame>();
  const take = ({ value }: { value: object[] }) => {
    for (const { args } of value as { args?: { frame_reporter?: FrameReport } }[]) {
      const report = args?.frame_reporter;
      if (!report || !concerns(report)) continue;
      // A frame can have two reports. It is late only if both say so.
      const before = frames.get(report.frame_sequence) ?? { late: true, jerky: true, blank: false };
      frames.set(report.frame_sequence, {
        late: before.late && report.state === 'STATE_DROPPED',
        jerky: before.jerky && report.affects_smoothness,
        blank: before.blank || report.has_missing_content,
      });
    }
  };
  session.on('Tracing.dataCollected', take);
  await session.send('Tracing.start', {
    transferMode: 'ReportEvents',
    traceConfig: {
      includedCategories: ['disabled-by-default-devtools.timeline.frame'],
      excludedCategories: ['*'],
    },
  });
  await action();
  const ended = new Promise((resolve) => session.once('Tracing.tracingComplete', resolve));
  await session.send('Tracing.end');
  await ended;
  session.off('Tracing.dataCollected', take);
  return [...frames.values()];
}
