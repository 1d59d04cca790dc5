import type { HttpClient, HttpResponse } from '#platform/platform.ts';
import { HttpError } from '#platform/platform.ts';

/** Why a page cannot be shown inside the application. */
export type PageProblem = 'unreachable' | 'refused';

const MOST_REDIRECTS = 5;
const TIMEOUT_MS = 10_000;

/**
 * A frame tells nothing of a foreign page, not even that it shows the browser's own error. So its server
 * is asked for the headers alone; whatever is not plainly a problem is none.
 */
export async function findPageProblem(
  http: HttpClient,
  address: URL,
  mayShow: (address: URL) => boolean,
  signal: AbortSignal,
): Promise<PageProblem | null> {
  let at = address;
  for (let redirects = 0; redirects <= MOST_REDIRECTS; redirects++) {
    let answer: HttpResponse;
    try {
      answer = await http.send({ url: at.href, method: 'HEAD', timeoutMs: TIMEOUT_MS, signal });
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

/** A list of ancestors counts in place of the older header. */
function allowsFrames(headers: HttpResponse['headers']): boolean {
  const ancestors = /frame-ancestors([^;]*)/i.exec(headers['content-security-policy'] ?? '')?.[1];
  if (ancestors !== undefined) return ancestors.split(/\s+/).some((source) => /^(\*|http:)$/.test(source));
  return !/^\s*(deny|sameorigin)/i.test(headers['x-frame-options'] ?? '');
}
