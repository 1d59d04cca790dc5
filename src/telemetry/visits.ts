import type { Telemetry } from './telemetry.ts';
import type { FlowFields, TrackRun } from './track_run.ts';
import { recordTexts } from './wire.ts';

type Content = FlowFields<'visit'> & Required<Pick<FlowFields<'visit'>, 'contentKind' | 'contentId'>>;

/**
 * Starts the report of a visit when a list opens a screen. Pass the returned key to the screen, whose `Visits`
 * continues the run.
 */
export function openVisit(telemetry: Pick<Telemetry, 'openTrackRun'>, content: Content): string {
  const run = telemetry.openTrackRun('visit', { fields: content });
  run.reportStep('open');
  return run.key;
}

/**
 * Reports how long each content of a screen was viewed: a single room, or a series of videos that people swipe
 * through.
 */
export class Visits {
  private readonly running = new Map<
    string | number,
    { run: TrackRun<'visit'>; since: number; played: boolean }
  >();
  private firstBegun = false;

  constructor(
    private readonly telemetry: Pick<Telemetry, 'openTrackRun'>,
    /** The key that `openVisit` returned. The first content continues that run. */
    private readonly firstKey?: string,
    /** The id of the first content. By default it is the one that begins first. */
    private readonly firstId?: string | number,
  ) {}

  /** Call when content starts to play at once. `id` identifies it on this screen. */
  begin(id: string | number, content: Content): void {
    if (this.running.has(id)) return;
    this.open(id, content);
    this.played(id);
  }

  /** Call when the person turns to other content, which may be locked or not loaded yet. Ends all other visits. */
  turnTo(id: string | number, content: Content): void {
    for (const other of this.running.keys()) if (other !== id) this.leave(other, recordTexts.turnedOn);
    if (!this.running.has(id)) this.open(id, content);
  }

  /** Call when the content plays. Counts once per visit. */
  played(id: string | number): void {
    const visit = this.running.get(id);
    if (!visit || visit.played) return;
    visit.played = true;
    visit.run.reportStep('play');
  }

  /** Ends a visit; does nothing when there is none. */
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
    const first = !this.firstBegun && id === (this.firstId ?? id);
    this.firstBegun ||= first;
    const run = first
      ? this.telemetry.openTrackRun('visit', { key: this.firstKey, fields: content })
      : this.telemetry.openTrackRun('visit', { fields: { ...content, source: recordTexts.fromNeighbour } });
    this.running.set(id, { run, since: performance.now(), played: false });
  }
}
