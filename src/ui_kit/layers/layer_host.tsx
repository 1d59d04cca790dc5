import { effect } from '@preact/signals-core';
import type { ComponentChildren } from 'preact';
import { useEffect, useLayoutEffect, useMemo, useRef } from 'preact/hooks';
import { delay } from '#core/delay.ts';
import { chooseByArrow } from '../controls/choose_by_arrow.ts';
import { followDrag } from '../controls/follow_drag.ts';
import { InSight } from '../frame/in_sight.tsx';
import { colors } from '../frame/theme.ts';
import { useController } from '../hooks/use_controller.ts';
import { ignoreStrayTaps } from './ignore_stray_taps.ts';
import { LayerMotion } from './layer_motion.ts';
import type { LayerKind } from './layer_options.ts';
import { type DrawnLayer, LayerScene } from './layer_scene.ts';
import type { Layer, LayerStack } from './layer_stack.ts';
import './layers.css';
import { scrollByKey, scrollByWheel } from './scroll_front.ts';
import { ToastArea } from './toast_host.tsx';
import { type Transition, transitions } from './transitions.ts';
import { LayerContext, LayersContext } from './use_layers.ts';
import { useRestyling } from './use_restyling.ts';
import { NOTICED_MS, useUnasked } from './use_unasked.ts';

interface LayerHostProps {
  layers: LayerStack;
  /** The view below the stack, where its first page has no content of its own. */
  children?: ComponentChildren;
}

/** Draws a stack of layers over the nearest positioned element. */
export function LayerHost({ layers, children }: LayerHostProps) {
  return (
    <LayersContext.Provider value={layers}>
      <Layers key={layers} layers={layers}>
        {children}
      </Layers>
    </LayersContext.Provider>
  );
}

function Layers({ layers, children }: LayerHostProps) {
  const scene = useController(() => new LayerScene(layers));
  useKeys(layers);
  useWindowTitle(layers);
  const ignoreStrayTap = useMemo(() => (layers.around ? undefined : ignoreStrayTaps()), [layers]);
  const element = useRef<HTMLDivElement>(null);
  useRestyling(element, layers, scene.drawn.value);
  return (
    <div ref={element} class="layers" onClickCapture={ignoreStrayTap} onPointerUpCapture={ignoreStrayTap}>
      {scene.drawn.value.map((drawn) => (
        <LayerView key={drawn.layer} drawn={drawn} scene={scene} ground={children} />
      ))}
      <ToastArea toasts={layers.toasts} front={layers.layers.value.at(-1)} />
    </div>
  );
}

/** Listens for keys and for the wheel, once for the whole application: at the outermost stack. */
function useKeys(layers: LayerStack): void {
  useLayoutEffect(() => {
    if (layers.around) return;
    const press = (event: KeyboardEvent) => {
      const onButton = (event.target as Element).closest('button') !== null;
      if (event.repeat && event.key === 'Enter' && onButton) event.preventDefault(); // a held key presses once
      if (event.defaultPrevented || event.isComposing) return;
      if (event.key === 'Escape') layers.escape();
      else if (!chooseByArrow(event)) scrollByKey(event);
    };
    const listening = new AbortController();
    document.addEventListener('keydown', press, { signal: listening.signal });
    document.addEventListener('wheel', scrollByWheel, { signal: listening.signal, passive: true });
    return () => listening.abort();
  }, [layers]);
}

/** Keeps the window's title: the top page's title and the application's name. */
function useWindowTitle(layers: LayerStack): void {
  useEffect(() => {
    if (layers.around) return;
    const application = document.title;
    const stop = effect(() => {
      const page = layers.layers.value.findLast(({ kind }) => kind === 'page');
      document.title = [page?.title.value, application].filter(Boolean).join(' · ');
    });
    return () => {
      stop();
      document.title = application;
    };
  }, [layers]);
}

const usualTransitions: Record<LayerKind, Transition> = {
  page: transitions.push,
  sheet: transitions.sheet,
  dialog: transitions.dialog,
};

interface LayerViewProps {
  drawn: DrawnLayer;
  scene: LayerScene;
  ground: ComponentChildren;
}

function LayerView({ drawn, scene, ground }: LayerViewProps) {
  const { layer, leaving, hidden, covered, inert } = drawn;
  const { kind, options } = layer;
  const element = useRef<HTMLDivElement>(null);
  const surface = useRef<HTMLDivElement>(null);
  const motion = useRef<LayerMotion>(undefined);

  useLayoutEffect(() => {
    if (!element.current || !surface.current) return;
    const moving = new LayerMotion(element.current, options.transition ?? usualTransitions[kind]);
    motion.current = moving;
    const arrive = async () => {
      // Until an unasked layer takes the taps, those below must still be able to.
      const [arrived] = await Promise.all([moving.comeIn(), options.unasked && delay(NOTICED_MS)]);
      if (arrived) scene.rest(layer);
    };
    if (!layer.entered.peek()) void arrive();
    return pullToClose(layer, surface.current, moving, scene);
  }, []);
  useLayoutEffect(() => {
    if (leaving) void motion.current?.leave().then((left) => left && scene.drop(layer));
  }, [leaving]);
  useLayoutEffect(() => (hidden && element.current ? holdStill(element.current) : undefined), [hidden]);
  useUnasked(element, options.unasked ?? false);
  const rememberFocus = useFocusInside(surface, covered);

  // Memoised, so that opening and closing layers does not render the pages below again.
  const content = useMemo(
    () => (
      <LayerContext.Provider value={layer}>
        <InSight when={() => !layer.covered.value}>{layer.content?.(layer) ?? ground}</InSight>
      </LayerContext.Provider>
    ),
    [layer, layer.content ? undefined : ground],
  );
  const modal = kind !== 'page';
  return (
    <div
      ref={element}
      class={`layer layer-${kind}${layer.content ? '' : ' layer-ground'}${hidden ? ' hidden' : ''}`}
      inert={inert}
      aria-hidden={covered || undefined}
    >
      {modal ? (
        <button
          type="button"
          class="layer-barrier"
          style={{ background: options.barrier ?? colors.barrier }}
          onClick={() => closeByTouch(layer)}
          tabIndex={-1}
          aria-hidden="true"
        />
      ) : (
        <div class="layer-barrier" />
      )}
      <div
        ref={surface}
        class="layer-surface"
        style={{ background: options.background }}
        {...(modal
          ? { role: 'dialog', 'aria-modal': true, 'aria-label': options.label }
          : { role: 'group', 'aria-label': layer.title })}
        tabIndex={-1}
        onFocusIn={rememberFocus}
      >
        {content}
      </div>
    </div>
  );
}

/** Closes a layer on a tap outside. Ignores the second tap of a double tap that opened it. */
function closeByTouch(layer: Layer): void {
  if (layer.options.closesByTouch !== false && layer.entered.peek() && !layer.takeBack()) layer.close();
}

/**
 * Pauses the endless animations of a covered page, which would slow down the page in front. Style sheets cannot
 * do it: they do not apply to elements left out of layout. Returns the function that resumes the animations.
 */
function holdStill(element: HTMLElement): () => void {
  const moving = element
    .getAnimations({ subtree: true })
    .filter(
      ({ effect, playState }) => playState === 'running' && effect?.getTiming().iterations === Infinity,
    );
  for (const animation of moving) animation.pause();
  return () => {
    for (const animation of moving) if (animation.playState === 'paused') animation.play();
  };
}

/**
 * Moves the focus into a layer when it opens, and back to the last element when the layer above closes. The focus
 * ring shows only if it showed there before.
 */
function useFocusInside(surface: { current: HTMLElement | null }, covered: boolean) {
  const last = useRef<{ element: HTMLElement; focusVisible: boolean }>(undefined);
  useLayoutEffect(() => {
    const within = surface.current;
    if (covered || !within || within.contains(document.activeElement)) return;
    const { element, focusVisible } = last.current?.element.isConnected
      ? last.current
      : { element: within.querySelector<HTMLElement>('[autofocus]') ?? within, focusVisible: false };
    element.focus({ preventScroll: true, focusVisible });
    // The element may have become hidden or inert meanwhile.
    if (document.activeElement !== element) within.focus({ preventScroll: true, focusVisible: false });
  }, [covered]);
  return (event: FocusEvent) => {
    const element = event.target as HTMLElement;
    last.current = { element, focusVisible: element.matches(':focus-visible') };
  };
}

const EDGE = 24;
/** The speed, in pixels per millisecond, from which a drag of any length closes the layer. */
const FLICK = 0.5;

/** Lets a finger close a sheet by pulling it down, and a page by a swipe from its left edge. */
function pullToClose(layer: Layer, surface: HTMLElement, motion: LayerMotion, scene: LayerScene) {
  const page = layer.kind === 'page';
  const axis = page ? 'x' : 'y';
  if (layer.kind === 'dialog') return;
  const size = () => (page ? surface.clientWidth : surface.clientHeight);
  return followDrag(surface, {
    axis,
    canBegin: (event) =>
      layer.closesWithoutAsking &&
      (page
        ? event.clientX - surface.getBoundingClientRect().left < EDGE
        : layer.options.closesByTouch !== false),
    // Back may close the layer during the drag. It then leaves by itself.
    moved(by) {
      if (!layer.open) return;
      scene.dragBegins(layer);
      motion.pull(by[axis] / size());
    },
    ended(by, speed) {
      if (!layer.open) return;
      if (speed[axis] > FLICK || (by[axis] > size() / 2 && speed[axis] > -FLICK)) layer.close();
      else void motion.comeIn().then((arrived) => arrived && scene.rest(layer));
    },
  });
}
