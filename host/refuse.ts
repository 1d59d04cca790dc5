/*
 * Answers with a bare status, or cuts the connection once headers are out.
 */
import type { ServerResponse } from 'node:http';

export function refuse(response: ServerResponse, status: number): void {
  if (response.headersSent) response.destroy();
  else response.writeHead(status).end();
}
