import type { HttpClient, HttpResponse } from '#platform/platform.ts';
import { HttpError } from '#platform/platform.ts';

/** Why a page cannot be shown inside the application. */
export type PageProblem = 'unreachable' | 'refused';

const MAX_REDIRECTS = 5;
const TIMEOUT_MS = 10_000;

interface PageRules {
  mayShow(address: URL): boolean;
  /** Whether it is a page of the service. A foreign page shows its errors itself. */
  isOwn(address: URL): boolean;
}

/**
 * Requests the headers of a page to find out whether it can be shown in a frame: the frame itself reports no errors.
 * Returns null unless there is certainly a problem.
 */
export async function findPageProblem(
  http: HttpClient,
  address: URL,
  { mayShow, isOwn }: PageRules,
  signal: AbortSignal,
): Promise<PageProblem | null> {
  let at = address;
  for (let redirects = 0; redirects <= MAX_REDIRECTS; redirects++) {
    const request = (method: 'HEAD' | 'GET') =>
      http.send({ url: at.href, method, timeoutMs: TIMEOUT_MS, signal });
    let answer: HttpResponse;
    try {
      answer = await request('HEAD');
      if (answer.status >= 400 && isOwn(at)) {
        answer = await request('GET'); // some servers refuse HEAD alone
        if (answer.status >= 400) return 'unreachable';
      }
    } catch (error) {
      const certain =
        error instanceof HttpError && (error.kind === 'unreachable' || error.kind === 'certificate');
      return certain ? 'unreachable' : null;
    }
    const { location } = answer.headers;
    if (answer.status < 300 || answer.status >= 400 || !location || !URL.canParse(location, at)) {
      return allowsFrames(answer.headers) ? null : 'refused';
    }
    at = new URL(location, at);
    if (!mayShow(at)) return 'refused';
  }
  return null;
}

/** `frame-ancestors` takes precedence over the older `X-Frame-Options`. */
function allowsFrames(headers: HttpResponse['headers']): boolean {
  const ancestors = /frame-ancestors([^;]*)/i.exec(headers['content-security-policy'] ?? '')?.[1];
  if (ancestors !== undefined) return ancestors.split(/\s+/).some((source) => /^(\*|http:)$/.test(source));
  return !/^\s*(deny|sameorigin)/i.test(headers['x-frame-options'] ?? '');
}
