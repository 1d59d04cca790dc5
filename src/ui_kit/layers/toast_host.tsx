import type { ComponentChildren } from 'preact';
import { useEffect, useMemo, useState } from 'preact/hooks';
import { Spinner } from '../feedback/spinner.tsx';
import './toast_host.css';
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

/** Draws toasts and the busy indicator over the nearest positioned element. */
export function ToastArea({ toasts }: { toasts: ToastLayer }) {
  const toast = toasts.current.value;
  const [fading, setFading] = useState<Toast>();
  useEffect(() => {
    if (!toast) return;
    setFading(toast);
    const timer = setTimeout(() => toasts.dismiss(toast), toast.ms);
    return () => clearTimeout(timer);
  }, [toasts, toast]);
  const seen = toast ?? fading;
  return (
    <>
      {toasts.blocking.value.size > 0 && (
        <div class="loading-overlay">
          <LoadingSpinnerBox />
        </div>
      )}
      <div class="toast-area" role="status">
        {seen && (
          <div class={toast ? 'toast shown' : 'toast'} onTransitionEnd={() => !toast && setFading(undefined)}>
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
