import type { AppConfig } from '#data/app_config.ts';
import { testHosts } from '#data/web_address.ts';

type Deployment = Pick<AppConfig, 'development' | 'services' | 'mediaHosts'>;

/**
 * Builds the page's content security policy. Allows only the page's own scripts, and pictures, media and
 * foreign pages over https. A development deployment also allows its plain http servers, each by name.
 */
export function contentPolicy(config: Deployment, { dev = false } = {}): string {
  const tests = testHosts(config).map((host) => `http://${host}:*`);
  const outside = ['https:', ...tests];
  const { mediaHosts } = config;
  const media = mediaHosts.length > 0 ? [...mediaHosts.map((host) => `https://${host}`), ...tests] : outside;
  const sockets = ['wss:', ...testHosts(config).map((host) => `ws://${host}:*`)];
  const policy: Record<string, string[]> = {
    'default-src': ["'none'"],
    'script-src': ["'self'"],
    // vite adds styles and a script to the page during development
    'style-src': ["'self'", ...(dev ? ["'unsafe-inline'"] : [])],
    'font-src': ["'self'"],
    'img-src': ["'self'", 'data:', 'blob:', ...media],
    'media-src': ["'self'", 'blob:', ...media],
    'connect-src': ["'self'", ...outside, ...sockets],
    'frame-src': outside,
    'worker-src': ["'self'", 'blob:'],
    'manifest-src': ["'self'"],
    'base-uri': ["'none'"],
    'form-action': ["'none'"],
    'frame-ancestors': ["'none'"],
  };
  return Object.entries(policy)
    .map(([name, sources]) => [name, ...sources].join(' '))
    .join('; ');
}
