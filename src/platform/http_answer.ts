/*
 * Holds an HTTP response whose body has fully arrived, and decodes it as UTF-8 on demand.
 */
import type { HttpResponse } from './platform.ts';

export class HttpAnswer implements HttpResponse {
  constructor(
    readonly status: number,
    readonly headers: Record<string, string>,
    readonly body: Uint8Array,
  ) {}

  text(): string {
    return new TextDecoder().decode(this.body);
  }
}
