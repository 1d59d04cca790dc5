import { batch, computed } from '@preact/signals-core';
import { type ComponentType, createElement } from 'preact';
import { AsyncCache } from '#core/async_cache.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';
import { type PlainRoute, type RouteArguments, RouteName } from '#data/route_name.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import type { LayerOptions } from '#ui_kit/layers/layer_options.ts';
import type { Layer, LayerContent } from '#ui_kit/layers/layer_stack.ts';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { transitions } from '#ui_kit/layers/transitions.ts';
import { texts } from '../texts.ts';
import { LazyPage } from './lazy_page.tsx';

export interface PageOptions<Arguments> {
  /** The page's transition, background and identity. */
  readonly page?: (args: Arguments) => LayerOptions;
  /** The parent in the page's location path. Defaults to `home`. */
  readonly under?: RouteName;
}

export interface RouteEntry extends PageOptions<never> {
  /** Loads the code of the page at its first use, and returns its view. */
  readonly screen: () => Promise<ComponentType<never>>;
}

export type RouteTable = { readonly [name in RouteName['name']]?: RouteEntry };

/** The arguments of a route's page: live objects, passed as they are, never written into an address. */
type ArgumentsOf<Route extends RouteName> = RouteArguments[Route['name'] & keyof RouteArguments];

/** The arguments are optional where the page requires none. */
type GivenTo<Route extends RouteName> = [Route] extends [PlainRoute]
  ? [args?: ArgumentsOf<Route>]
  : [args: ArgumentsOf<Route>];

/** Opens the application's pages by route name. */
export class Navigation {
  private readonly screens = new AsyncCache((route: RouteName) => this.entryOf(route).screen());

  /** The location path of the top page. */
  readonly location: ReadonlySignal<string> = computed(() => {
    const page = this.layers.layers.value.findLast(({ options }) => options.location !== undefined);
    return page?.options.location ?? RouteName.home.path;
  });

  constructor(
    private readonly table: RouteTable,
    /** Called before every navigation. Returns the page to open, which may differ from the requested one. */
    private readonly redirect: (wanted: RouteName) => RouteName = (wanted) => wanted,
    readonly layers: LayerStack = new LayerStack(),
  ) {}

  /** Preloads the code of a page. Ignores failures: the page itself reports them and tries again. */
  prepare(route: RouteName): Promise<unknown> {
    return this.screens.get(route).catch(() => {});
  }

  /** Opens a page. Resolves to the result that it is closed with. */
  push<Route extends RouteName, R>(route: Route, ...[args]: GivenTo<Route>): Promise<R | undefined> {
    return this.pushNamedRoute(route, args);
  }

  /** Replaces the top page. */
  replace<Route extends RouteName, R>(route: Route, ...[args]: GivenTo<Route>): Promise<R | undefined> {
    return this.pushNamedRoute(route, args, { push: false });
  }

  private pushNamedRoute<R>(
    route: RouteName,
    args: object = {},
    { push = true } = {},
  ): Promise<R | undefined> {
    const allowed = this.redirect(route);
    if (allowed !== route) {
      this.go(allowed);
      return Promise.resolve(undefined);
    }
    if (!push) return this.layers.replace(this.content<R>(route, args), this.options(route, args));
    if (route === RouteName.liveRoom) return this.pushOnlyPage(route, args);
    const options = this.options(route, args);
    const top = this.layers.layers.peek().findLast(({ kind }) => kind === 'page') as Layer<R> | undefined;
    if (options.identity !== undefined && top?.options.identity === options.identity) return top.result;
    return this.layers.push(this.content<R>(route, args), options);
  }

  /** Returns to the first page: home, or the sign-in page while nobody is signed in. */
  goToFirstRoute(): void {
    this.go(this.redirect(RouteName.home));
  }

  private go(route: RouteName): void {
    const options = this.options(route);
    const [first] = this.layers.layers.peek();
    const there = first?.options.location === options.location;
    this.layers.reset(there ? undefined : this.content(route), { transition: transitions.fade, ...options });
  }

  /** Closes older pages of the route first, so that no two live rooms run side by side. */
  private pushOnlyPage<R>(route: RouteName, args: object): Promise<R | undefined> {
    const options = this.options(route, args);
    return batch(() => {
      const older = this.layers.layers.peek().filter((layer) => layer.options.location === options.location);
      for (const page of older) page.close();
      return this.layers.push(this.content<R>(route, args), options);
    });
  }

  private content<R>(route: RouteName, args: object = {}): LayerContent<R> {
    this.prepare(route); // loads while the page animates in
    return () =>
      createElement(LazyPage<ComponentType<never>>, {
        load: () => this.screens.get(route),
        loaded: () => this.screens.peek(route),
        onHelp: () => void this.push(RouteName.help, { subject: texts.faultSubject }),
        children: (Page) => createElement(Page as ComponentType<object>, args),
      });
  }

  private options(route: RouteName, args: object = {}): LayerOptions {
    const { page, under = RouteName.home } = this.entryOf(route);
    const location = route.path.startsWith('/')
      ? route.path
      : `${under.path.replace(/\/$/, '')}/${route.path}`;
    return { location, ...page?.(args as never) };
  }

  private entryOf(route: RouteName): RouteEntry {
    const entry = this.table[route.name];
    if (!entry) throw new RangeError(`no page belongs to the route "${route.name}"`);
    return entry;
  }
}

export function useNavigation(): Navigation {
  return useHolder(Navigation);
}
