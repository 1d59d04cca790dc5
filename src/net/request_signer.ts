import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex } from '@noble/hashes/utils.js';
import { toBase64 } from '#core/base64.ts';
import type { GatewaySigning, ResolverSettings } from '#data/app_config.ts';
import { encryptToBase64 } from './cipher.ts';

export interface SignedRequest {
  readonly headers: Record<string, string>;
  readonly body: string;
}

/** The key and vector that decrypt the answer. */
interface SignedResolverRequest extends SignedRequest {
  readonly encryptionKey: Uint8Array;
  readonly iv: Uint8Array;
}

const utf8 = new TextEncoder();

/** Signs a call to the gateway. `auth` is the session token, empty when nobody is signed in. */
export function signGatewayRequest(
  signing: GatewaySigning,
  path: string,
  auth: string,
  parameterText: string,
): SignedRequest {
  const nonce = makeNonce(randomPart(), secondsNow());
  const key = deriveSignKeyText(signing.keyArray, signing.signText);
  const body = toBase64(utf8.encode(parameterText));
  const headers: Record<string, string> = {
    'VX-SIGN': signatureOf(`${key}${auth}1${nonce}${signing.version}${path}${body}`),
    'VX-ECT': '1',
    'VX-NS': nonce,
    'VX-VER': signing.version,
    'Content-Type': 'text/plain',
  };
  if (auth) headers['VX-AUTH'] = auth;
  return { headers, body };
}

/** Encrypts and signs a request to a resolver server. */
export async function signResolverRequest(
  settings: Pick<ResolverSettings, 'keyArray' | 'signText' | 'encryptionText'>,
  clientText: string,
  path: string,
  question: Readonly<Record<string, string>>,
): Promise<SignedResolverRequest> {
  const random = randomPart();
  const seconds = secondsNow();
  const nonce = makeNonce(random, seconds);
  const iv = makeResolverIv(random, seconds);
  const encryptionKey = deriveEncryptionKey(settings.keyArray, settings.encryptionText);
  const body = await encryptToBase64(utf8.encode(JSON.stringify(question)), encryptionKey, iv);
  const key = deriveSignKeyText(settings.keyArray, settings.signText);
  const headers = {
    'X-PELK-SIGN': signatureOf(`${key}${nonce}${path}${body}`),
    'X-PELK-NS': nonce,
    'Content-Type': 'text/plain',
    'User-Agent': clientText,
  };
  return { headers, body, encryptionKey, iv };
}

/** Makes 12 random bytes followed by the time, which is masked with the first four of them. */
function makeNonce(random: Uint8Array, seconds: number): string {
  const nonce = new Uint8Array(16);
  nonce.set(random);
  nonce.set(maskedTime(random.subarray(0, 4), seconds), 12);
  return toBase64(nonce);
}

function makeResolverIv(random: Uint8Array, seconds: number): Uint8Array {
  const iv = new Uint8Array(16);
  iv.set(maskedTime(random.subarray(8, 12), seconds));
  iv.set(random, 4);
  return iv;
}

/** Derives the signing key, in hexadecimal digits, from the first two thirds of the key array and the text. */
export function deriveSignKeyText(keyArray: Uint8Array, signText: string): string {
  checkLength('keyArray', keyArray, 48);
  const text = utf8.encode(signText);
  checkLength('signKey', text, 16);
  return bytesToHex(text.map((byte, at) => byte ^ keyArray[at]! ^ keyArray[at + 16]!));
}

/** Derives the encryption key, as bytes, from the last two thirds of the key array and the text. */
export function deriveEncryptionKey(keyArray: Uint8Array, encryptionText: string): Uint8Array {
  checkLength('keyArray', keyArray, 48);
  const text = utf8.encode(encryptionText);
  checkLength('encKey', text, 16);
  return text.map((byte, at) => byte ^ keyArray[at + 16]! ^ keyArray[at + 32]!);
}

function signatureOf(input: string): string {
  return toBase64(sha256(utf8.encode(input)).subarray(0, 24));
}

let drawn = new Uint8Array(0);

/** Returns 12 unused random bytes. Draws enough for a hundred requests at once, because each draw is slow. */
function randomPart(): Uint8Array {
  if (drawn.length === 0) drawn = crypto.getRandomValues(new Uint8Array(1200));
  const part = drawn.subarray(0, 12);
  drawn = drawn.subarray(12);
  return part;
}

/** Reads the device's own clock: the servers allow for its error. */
const secondsNow = () => Math.floor(Date.now() / 1000);

/** The low 32 bits of the time, highest byte first, masked. */
function maskedTime(mask: Uint8Array, seconds: number): Uint8Array {
  return mask.map((byte, at) => byte ^ (seconds >>> (24 - 8 * at)));
}

function checkLength(what: string, bytes: Uint8Array, expected: number): void {
  if (bytes.length !== expected) {
    throw new RangeError(`${what} must be ${expected} bytes, got ${bytes.length}`);
  }
}
