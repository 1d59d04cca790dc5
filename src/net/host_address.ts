/** "host:port", as the deployment names servers. */
export function splitHostPort(text: string, defaultPort: number): { host: string; port: number } {
  const [, host = text, digits] = /^(.*):(\d+)$/.exec(text) ?? [];
  return { host, port: digits ? Number(digits) : defaultPort };
}
