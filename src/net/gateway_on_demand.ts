import { Gateway, type GatewayCall, GatewayError } from './gateway.ts';
import { texts } from './texts.ts';

type OpenGateway = Gateway & { release(): void };

/**
 * A gateway whose code and connections are loaded by the first request, so that the first screen does not wait
 * for them.
 */
export class GatewayOnDemand extends Gateway {
  private opened: Promise<OpenGateway> | undefined;

  constructor(
    private readonly open: () => Promise<OpenGateway>,
    /** Until this resolves, only requests of the first page are sent. */
    private readonly settled: Promise<void> = Promise.resolve(),
  ) {
    super();
  }

  override async request<T>(call: GatewayCall, read: (data: unknown) => T): Promise<T> {
    if (!call.forFirstPage) await this.settled;
    const gateway = await this.load();
    return gateway.request(call, read);
  }

  /** Loads the code before the first request. If that fails, the request tries again. */
  async prepare(): Promise<void> {
    await this.load().catch(() => {});
  }

  release(): void {
    void this.opened?.then(
      (gateway) => gateway.release(),
      () => {},
    );
  }

  private load(): Promise<OpenGateway> {
    this.opened ??= this.open().catch((cause) => {
      this.opened = undefined; // the next request tries again
      throw new GatewayError('unreachable', texts.unreachable, 0, undefined, { cause });
    });
    return this.opened;
  }
}
