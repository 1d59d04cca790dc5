import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { decodeJsonMap, requiredInt, requiredText } from '#core/json.ts';

export interface Grant {
  readonly personId: string;
  /** The channel that the person may subscribe to. Empty for the connection itself. */
  readonly channel: string;
  /** The expiry time, in milliseconds since 1970. */
  readonly until: number;
}

/** Signed access tokens, issued by the gateway and checked by the realtime server. */
export class RealtimeTokens {
  private key = randomBytes(32);

  /** The lifetime of new tokens. */
  lifetimeMs = 3_600_000;

  give(personId: string, channel = ''): string {
    const grant: Grant = { personId, channel, until: Date.now() + this.lifetimeMs };
    const content = Buffer.from(JSON.stringify(grant)).toString('base64url');
    return `${content}.${this.sign(content).toString('base64url')}`;
  }

  /** Makes all tokens issued so far invalid. */
  changeKey(): void {
    this.key = randomBytes(32);
  }

  /** Reads a token. Returns undefined if it was not issued here. */
  read(token: string): Grant | undefined {
    const [content = '', signature = ''] = token.split('.');
    const given = Buffer.from(signature, 'base64url');
    const right = this.sign(content);
    if (given.length !== right.length || !timingSafeEqual(given, right)) return undefined;
    const grant = decodeJsonMap(Buffer.from(content, 'base64url').toString());
    return {
      personId: requiredText(grant, 'personId'),
      channel: requiredText(grant, 'channel'),
      until: requiredInt(grant, 'until'),
    };
  }

  private sign(content: string): Buffer {
    return createHmac('sha256', this.key).update(content).digest();
  }
}
