import type { Telemetry } from './telemetry.ts';
import type { FlowFields, TrackRun } from './track_run.ts';
import { recordTexts } from './wire.ts';

type Content = FlowFields<'visit'> & Required<Pick<FlowFields<'visit'>, 'contentKind' | 'contentId'>>;

/** Reports that a list opens a screen. The screen's own report goes on with the run of this key. */
export function openVisit(telemetry: Pick<Telemetry, 'openTrackRun'>, content: Content): string {
  const run = telemetry.openTrackRun('visit', { fields: content });
  run.reportStep('open');
  return run.key;
}

/** Reports how long a screen's content was seen, be it one room or a series of videos that people swipe through. */
export class Visits {
  private readonly running = new Map<
    string | number,
    { run: TrackRun<'visit'>; since: number; played: boolean }
  >();
  private begun = false;

  constructor(
    private readonly telemetry: Pick<Telemetry, 'openTrackRun'>,
    /** The key of the run with which a list opened the screen; it goes on with the first content. */
    private readonly firstKey?: string,
  ) {}

  /** The content plays now. `id` tells it from the screen's others. */
  begin(id: string | number, content: Content): void {
    if (this.running.has(id)) return;
    this.open(id, content);
    this.played(id);
  }

  /** The person has turned to this content from whatever they saw before. It may be locked, or not open. */
  turnTo(id: string | number, content: Content): void {
    for (const other of this.running.keys()) if (other !== id) this.leave(other, recordTexts.turnedOn);
    if (!this.running.has(id)) this.open(id, content);
  }

  /** The content that the person has turned to plays. It counts once a visit. */
  played(id: string | number): void {
    const visit = this.running.get(id);
    if (!visit || visit.played) return;
    visit.played = true;
    visit.run.reportStep('play');
  }

  /** Nothing happens for content that is not seen. */
  leave(id: string | number, leaveReason: string): void {
    const visit = this.running.get(id);
    if (!visit) return;
    this.running.delete(id);
    const durationMs = performance.now() - visit.since;
    visit.run.finish('success', { stage: 'leave', durationMs, fields: { leaveReason } });
  }

  release(): void {
    for (const id of this.running.keys()) this.leave(id, recordTexts.screenClosed);
  }

  private open(id: string | number, content: Content): void {
    const run = this.begun
      ? this.telemetry.openTrackRun('visit', { fields: { ...content, source: recordTexts.fromNeighbour } })
      : this.telemetry.openTrackRun('visit', { key: this.firstKey, fields: content });
    this.begun = true;
    this.running.set(id, { run, since: performance.now(), played: false });
  }
}
