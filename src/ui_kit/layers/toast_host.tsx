import type { ComponentChildren } from 'preact';
import { useEffect, useLayoutEffect, useMemo, useState } from 'preact/hooks';
import { Spinner } from '../feedback/spinner.tsx';
import { useInSight } from '../frame/in_sight.tsx';
import './toast_host.css';
import type { Layer } from './layer_stack.ts';
import { type Toast, ToastLayer } from './toast_layer.ts';
import { LayersContext, useLayers } from './use_layers.ts';

/** Shows the toasts of the views inside over just these views. For a tab. */
export function ToastHost({ children }: { children: ComponentChildren }) {
  const layers = useLayers();
  const own = useMemo(() => layers.withToasts(new ToastLayer()), [layers]);
  return (
    <LayersContext.Provider value={own}>
      {children}
      <ToastArea toasts={own.toasts} />
    </LayersContext.Provider>
  );
}

interface ToastAreaProps {
  toasts: ToastLayer;
  /** The layer in front. A question that opens while the area is busy, such as after Back, can be answered. */
  front?: Layer;
}

/**
 * Draws toasts and the busy indicator over the nearest positioned element. A toast that comes while another page covers
 * the area waits until the person returns. One that they have begun to read does not come back.
 */
export function ToastArea({ toasts, front }: ToastAreaProps) {
  const toast = toasts.current.value;
  const blocked = [...toasts.blocking.value].some((block) => !front?.busyBefore.has(block));
  const inSight = useInSight().value;
  const [seen, setSeen] = useState<Toast>();
  useLayoutEffect(() => {
    if (inSight && toast) setSeen(toast);
    if (!inSight && !toast) setSeen(undefined); // it would fade out when the person returns
  }, [inSight, toast]);
  useEffect(() => {
    if (!seen) return;
    const timer = setTimeout(() => toasts.dismiss(seen), seen.ms);
    return () => clearTimeout(timer);
  }, [toasts, seen]);
  return (
    <>
      {blocked && (
        <div class="loading-overlay">
          <LoadingSpinnerBox />
        </div>
      )}
      <div class="toast-area" role="status">
        {seen && (
          <div class={toast ? 'toast shown' : 'toast'} onTransitionEnd={() => !toast && setSeen(undefined)}>
            {seen.text}
          </div>
        )}
      </div>
    </>
  );
}

function LoadingSpinnerBox() {
  return (
    <div class="loading-spinner-box">
      <Spinner size={42} />
    </div>
  );
}
