import type { ComponentType } from 'preact';
import { AsyncCache } from '#core/async_cache.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';
import { LazyPage } from '#ui_kit/layers/lazy_page.tsx';

export interface TabPageProps {
  /** The page is what the person looks at. */
  inSight: ReadonlySignal<boolean>;
  /** The application began with it: nobody has chosen to see it. */
  first?: boolean;
}

/** What a page of the first tab needs comes when it is first shown. */
export function lazyTabPage(load: () => Promise<ComponentType<TabPageProps>>): ComponentType<TabPageProps> {
  const code = new AsyncCache((_: 'page') => load());
  return (props) => (
    <LazyPage load={() => code.get('page')} loaded={() => code.peek('page')}>
      {(Page) => <Page {...props} />}
    </LazyPage>
  );
}
