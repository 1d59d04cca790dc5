import { decodeJsonMap, readJsonList } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { type Clip, readClip } from '#data/posts/clip.ts';
import { ask, askOnce, type Gateway, isRefusal } from '#net/gateway.ts';
import { requestAllClips } from './clip_page.ts';
import type { TransferTask } from './transfer_task.ts';
import { transferRequests as wire } from './wire.ts';

/** Asks the service to create the clips of one series, and finds those that it has created. */
export class SeriesClips {
  private readonly scope = new Scope();
  private readonly publishedHolder = this.scope.own(new ValueHolder<readonly Clip[]>([]));

  /** Clips that are created but do not show in the series yet. */
  readonly published: ReadonlySignal<readonly Clip[]> = this.publishedHolder;

  constructor(
    private readonly ownerId: string,
    private readonly gateway: Gateway,
  ) {}

  async reloadPublished(): Promise<void> {
    const params = { [wire.seriesId]: this.ownerId };
    const call = { path: wire.waitingPath, params, signal: this.scope.signal };
    this.publishedHolder.value = await ask(this.gateway, call, (data) =>
      readJsonList(decodeJsonMap(data)[wire.clips], readClip),
    );
  }

  async create(task: TransferTask, signal: AbortSignal): Promise<void> {
    const params = {
      [wire.seriesId]: this.ownerId,
      [wire.videoKey]: task.videoKey,
      [wire.seconds]: task.seconds,
      [wire.coverUrl]: task.coverUrl,
      [wire.title]: task.note,
    };
    await askOnce(this.gateway, { path: wire.createPath, params, signal }).catch((error) => {
      task.refused = isRefusal(error);
      throw error;
    });
    await this.reloadPublished().catch(() => {}); // the clip is created anyway
  }

  /** Whether an earlier try created the clip and only its answer was lost. */
  async isMade({ videoKey }: TransferTask): Promise<boolean> {
    const isIt = ({ mediaKey }: Clip) => mediaKey === videoKey;
    await this.reloadPublished();
    if (this.publishedHolder.peek().some(isIt)) return true;
    for await (const clip of requestAllClips(this.gateway, this.ownerId, this.scope.signal)) {
      if (isIt(clip)) return true;
    }
    return false;
  }

  release(): void {
    this.scope.release();
  }
}
