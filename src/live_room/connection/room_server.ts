import { coerceToText, decodeJsonMap } from '#core/json.ts';
import type { JsonValue } from '#core/json_value.ts';
import { encodeQuery, type QueryValue } from '#core/query.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import type { AppConfig } from '#data/app_config.ts';
import type { RoomId } from '#data/ids.ts';
import type { RoomServerAddress } from '#data/rooms/room_detail.ts';
import { testHosts } from '#data/web_address.ts';
import type { HttpClient } from '#platform/platform.ts';
import { texts } from '../texts.ts';
import { talkRefusals, roomServerWire as wire } from '../wire.ts';

/** Short, so that a room continues soon after the network is back. */
const TIMEOUT_MS = 10_000;

/** A failed action in a room. The message is shown to the person. */
export class RoomError extends Error {
  override readonly name = 'RoomError';
}

/** The credentials for a room server. */
interface RoomVisitor {
  readonly token: string;
  readonly deviceId: string;
}

/** The client of one room's server. Credentials go into headers, because addresses end up in logs. */
export class RoomServer {
  constructor(
    private readonly http: HttpClient,
    private readonly address: URL,
    private readonly roomId: RoomId,
    private readonly visitor: RoomVisitor,
  ) {}

  /** Returns the body of the answer. */
  async ask(path: string, query: Record<string, QueryValue> = {}, signal?: AbortSignal): Promise<string> {
    const url = new URL(path, this.address);
    url.search = encodeQuery({ [wire.room]: this.roomId, ...query });
    const answer = await this.http.send({ ...this.request, url: url.href, signal });
    return answer.text();
  }

  /** Sends a chat line. Fails with a `RoomError` when the room refuses it. */
  async say(line: Record<string, JsonValue>): Promise<void> {
    const { headers } = this.request;
    const answer = await this.http
      .send({
        ...this.request,
        method: 'POST',
        url: new URL(wire.talkPath, this.address).href,
        headers: { ...headers, 'content-type': 'application/json' },
        body: JSON.stringify({ [wire.room]: this.roomId, ...line }),
      })
      .catch((cause) => {
        throw new RoomError(texts.sendFailed, { cause });
      });
    const refusal = describeRefusal(answer.text());
    if (refusal) throw new RoomError(refusal);
  }

  private get request() {
    const { token, deviceId } = this.visitor;
    return { timeoutMs: TIMEOUT_MS, headers: { [wire.token]: token, [wire.device]: deviceId } };
  }
}

/** The address of a room's server: https, except for test servers of a development deployment. */
export function findRoomAddress(
  config: Pick<AppConfig, 'development' | 'services'>,
  { host, port }: RoomServerAddress,
): URL | null {
  if (!host) return null;
  const scheme = testHosts(config).includes(host) ? 'http' : 'https';
  return tryParseUri(`${scheme}://${host}${port && `:${port}`}/`);
}

/** The reason for which a line was refused, as a text for the person; null when it was accepted. */
function describeRefusal(answer: unknown): string | null {
  const map = decodeJsonMap(answer);
  const message = coerceToText(map[wire.message]);
  switch (map[wire.status]) {
    case wire.ok:
      return null;
    case talkRefusals.muted:
      return message || texts.muted;
    case talkRefusals.signedOut:
    case talkRefusals.sessionEnded:
      return texts.signedOut;
    default:
      return message || texts.sendFailed;
  }
}
