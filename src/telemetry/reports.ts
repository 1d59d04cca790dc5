import type { ShareSheet } from '#platform/platform.ts';
import { errorName } from './clean_text.ts';
import type { Telemetry } from './telemetry.ts';
import type { TrackRun } from './track_run.ts';
import { recordTexts } from './wire.ts';

/** A run of a flow that consists of one request. */
interface TimedRun {
  reportStep(stage: 'start'): void;
  finish(result: 'success' | 'failure', options: { durationMs: number }): void;
}

/** Runs a request and reports its start, its end and its duration. */
export async function measureLoadTime<T>(run: TimedRun, load: () => Promise<T>): Promise<T> {
  const since = performance.now();
  run.reportStep('start');
  try {
    const loaded = await load();
    run.finish('success', { durationMs: performance.now() - since });
    return loaded;
  } catch (error) {
    run.finish('failure', { durationMs: performance.now() - since });
    throw error;
  }
}

/** Opens the share sheet with a file; false when the person closed it. */
export async function shareFile(
  telemetry: Pick<Telemetry, 'openTrackRun'>,
  sheet: Pick<ShareSheet, 'share'>,
  file: File,
  text: string,
): Promise<boolean> {
  const run = telemetry.openTrackRun('share', { fields: { scene: recordTexts.shareScene } });
  run.reportStep('start');
  try {
    const shared = await sheet.share({ file, text });
    run.finish(shared ? 'success' : 'cancelled');
    return shared;
  } catch (error) {
    run.finish('failure', { fields: { failure: errorName(error) } });
    throw error;
  }
}

/**
 * Ends the run of a call that did not take place: with an error, or as cancelled. Only the first end counts,
 * so a closing screen may always call it.
 */
export function logOperationResult(run: TrackRun<'call'>, error: unknown = null): void {
  run.finish(error === null ? 'cancelled' : 'failure', {
    fields: { callFailure: error === null ? recordTexts.noFailure : errorName(error) },
  });
}

/** Reports the result of sending a chat message, never its text. */
export function logItemAction(
  telemetry: Pick<Telemetry, 'reportEventIfEnabled'>,
  message: { kind: number; number: number },
  outcome: 'success' | 'fail',
  failure?: string | number | null,
): void {
  const messageKey = `${message.kind}_${message.number}`;
  telemetry.reportEventIfEnabled('messageSent', { messageKey, outcome, failure });
}

/**
 * Reports each tab of a bar when it is shown. Of the tabs shown before the application is ready, reports only
 * the last.
 */
export class TabViews {
  private last = '';
  private ready = false;

  constructor(
    private readonly telemetry: Pick<Telemetry, 'reportEventIfEnabled'>,
    /** Identifies the tab bar, for example 'home/'. */
    private readonly prefix: string,
    /** Reporting starts when this resolves. */
    appReady: Promise<void>,
  ) {
    void appReady.then(() => {
      this.ready = true;
      if (this.last) this.report();
    });
  }

  shown(tab: string): void {
    if (tab === this.last) return;
    this.last = tab;
    if (this.ready) this.report();
  }

  private report(): void {
    this.telemetry.reportEventIfEnabled('pageView', { page: this.prefix + this.last });
  }
}
