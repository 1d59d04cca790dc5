import { decodeJsonMap, optionalBool, requiredInt, requiredText } from '#core/json.ts';
import { ask, askOnce, type Gateway, GatewayError, type ShortCall } from '#net/gateway.ts';
import { errorName } from '#telemetry/clean_text.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import type { AppSessionNotifier, PersistedSession } from './app_session.ts';
import type { RememberedAccounts } from './remembered_accounts.ts';
import { signInMethods, sessionRequests as wire } from './sign_in_wire.ts';

/** A mobile number without the country code. */
export const accountPattern = /^1\d{10}$/;

const COUNTRY = '86';
/** The purpose code of sign-in codes. */
const SIGN_IN_PURPOSE = 8;
const SESSION_NOTICE = 19377;

interface SignInAnswer {
  readonly session: PersistedSession;
  /** Whether this sign-in created the account; null when the answer does not say. */
  readonly newAccount: boolean | null;
}

/** The session that came with a refused sign-in. It can be used once the person has read the message. */
export interface SessionNotice extends SignInAnswer {
  readonly message: string;
}

function readSignInAnswer(data: unknown): SignInAnswer {
  const map = decodeJsonMap(data);
  return {
    session: { userId: requiredText(map, wire.userId), token: requiredText(map, wire.token) },
    newAccount: optionalBool(map, wire.newAccount),
  };
}

/** Reads the notice from a sign-in error; null for other errors. */
export function readSessionNotice(error: unknown): SessionNotice | null {
  if (!(error instanceof GatewayError) || error.code !== SESSION_NOTICE) return null;
  try {
    return { ...readSignInAnswer(error.data), message: error.message };
  } catch {
    return null;
  }
}

/**
 * The ways to sign in. A failed one changes nothing, nor does one whose signal is aborted: the person has given it up,
 * and may have signed in as somebody else since. Most requests are sent only once: each wrong code or password counts
 * as a try, and a second sign-in may end the session of the first.
 */
export class SignIn {
  constructor(
    private readonly session: Pick<AppSessionNotifier, 'installSession'>,
    private readonly gateway: Gateway,
    private readonly telemetry: Pick<Telemetry, 'openTrackRun'>,
    private readonly accounts: Pick<RememberedAccounts, 'remember'>,
  ) {}

  /** Sends a code to a phone. Returns the ticket that belongs to this code. */
  requestCode(phone: string): Promise<number> {
    const params = { [wire.purpose]: SIGN_IN_PURPOSE, [wire.phone]: withCountry(phone) };
    return askOnce(this.gateway, { path: wire.sendCodePath, params }, readCodeTicketReply);
  }

  signInWithCode(
    phone: string,
    code: string,
    ticket: number,
    signal: AbortSignal,
  ): Promise<PersistedSession> {
    return this.runSignIn(signInMethods.code, async () => {
      const params = { [wire.code]: code, [wire.ticket]: ticket };
      await askOnce(this.gateway, { path: wire.checkCodePath, params, signal });
      const account = {
        [wire.accountKind]: wire.phoneAccount,
        [wire.proofKind]: wire.codeProof,
        [wire.account]: withCountry(phone),
        [wire.code]: code,
      };
      return this.requestSession(wire.codePath, account, signal);
    });
  }

  /**
   * Signs in with a password. The account is a phone number or the person's id; it is remembered on this
   * device.
   */
  async signInWithPassword(
    account: string,
    password: string,
    signal: AbortSignal,
  ): Promise<PersistedSession> {
    const session = await this.runSignIn(signInMethods.password, async () =>
      this.requestSession(wire.passwordPath, await passwordParams(account, password), signal),
    );
    // The sign-in succeeds even if the account cannot be remembered.
    await this.accounts.remember(session.userId, account, password).catch(console.warn);
    return session;
  }

  /** Signs in with the session of a notice. */
  restoreNoticedSession(noticed: SessionNotice, signal: AbortSignal): Promise<PersistedSession> {
    return this.runSignIn(signInMethods.notice, async () => {
      const params = { [wire.userId]: noticed.session.userId };
      await ask(this.gateway, { path: wire.restorePath, params, signal });
      return noticed;
    });
  }

  private requestSession(
    path: string,
    params: ShortCall['params'],
    signal: AbortSignal,
  ): Promise<SignInAnswer> {
    return askOnce(this.gateway, { path, params, signal }, readSignInAnswer);
  }

  private async runSignIn(
    signInMethod: string,
    attempt: () => Promise<SignInAnswer>,
  ): Promise<PersistedSession> {
    const run = this.telemetry.openTrackRun('signIn', { fields: { signInMethod } });
    run.reportStep('start');
    try {
      const { session, newAccount } = await attempt();
      const newcomer = newAccount ?? false;
      await this.session.installSession(session, { newcomer });
      run.finish('success', { fields: { newAccount: newcomer } });
      return session;
    } catch (error) {
      run.finish('failure', { fields: { failure: errorName(error) } });
      throw error;
    }
  }
}

const withCountry = (phone: string) => `${COUNTRY}-${phone}`;

async function passwordParams(account: string, password: string) {
  const { sha256 } = await import('@noble/hashes/sha2.js'); // loaded late, so that the form appears sooner
  const { bytesToHex, utf8ToBytes } = await import('@noble/hashes/utils.js');
  const digest = bytesToHex(sha256(utf8ToBytes(password)));
  if (!accountPattern.test(account)) {
    return { [wire.accountKind]: wire.idAccount, [wire.account]: account, [wire.digest]: digest };
  }
  return {
    [wire.accountKind]: wire.phoneAccount,
    [wire.proofKind]: wire.passwordProof,
    [wire.account]: withCountry(account),
    [wire.digest]: digest,
  };
}

function readCodeTicketReply(data: unknown): number {
  return requiredInt(decodeJsonMap(data), wire.ticket);
}
