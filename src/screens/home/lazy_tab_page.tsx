import type { ComponentType } from 'preact';
import { AsyncCache } from '#core/async_cache.ts';
import { LazyPage } from '#shared/navigation/lazy_page.tsx';

export interface TabPageProps {
  /** Whether the application started with this page, so that the person did not choose it. */
  first?: boolean;
}

/** A page of the first tab whose code is loaded when it is first shown. */
export function lazyTabPage(load: () => Promise<ComponentType<TabPageProps>>): ComponentType<TabPageProps> {
  const code = new AsyncCache((_: 'page') => load());
  return (props) => (
    <LazyPage load={() => code.get('page')} loaded={() => code.peek('page')}>
      {(Page) => <Page {...props} />}
    </LazyPage>
  );
}
