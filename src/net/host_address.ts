/** Splits "host:port", the form of server addresses in the deployment file. */
export function splitHostPort(text: string, defaultPort: number): { host: string; port: number } {
  const [, host = text, digits] = /^(.*):(\d+)$/.exec(text) ?? [];
  return { host, port: digits ? Number(digits) : defaultPort };
}
