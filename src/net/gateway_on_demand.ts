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
    return (await this.prepare()).request(call, read);
  }

  /** Loads the code now, so that the first request leaves at once. */
  async prepare(): Promise<OpenGateway> {
    this.opened ??= this.open();
    return this.opened.catch((cause) => {
      this.opened = undefined; // the next request tries again
      throw new GatewayError('unreachable', texts.unreachable, 0, undefined, { cause });
    });
  }

  release(): void {
    void this.opened?.then(
      (gateway) => gateway.release(),
      () => {},
    );
  }
}
