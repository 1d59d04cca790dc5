import { type Signal, signal } from '@preact/signals';
import { type FunctionComponent, h } from 'preact';

type View = FunctionComponent<object>;

interface Version {
  code: View;
  stateCode: string;
}

const views = new Map<string, { view: View; latest: Signal<Version> }>();
/** Whether a view has thrown an error. The page is incomplete then, until it reloads. */
let failed = false;

/**
 * Returns the same view each time for a name. It runs the latest `code`, and loses its state when `stateCode`
 * changes.
 */
export function latestView(name: string, code: View, stateCode: string): View {
  const known = views.get(name);
  if (known) {
    if (failed) location.reload();
    known.latest.value = { code, stateCode };
    return known.view;
  }
  const latest = signal({ code, stateCode });
  const run: View = (properties) => {
    try {
      return latest.value.code(properties);
    } catch (error) {
      failed = true;
      throw error;
    }
  };
  const view: View = (properties) => h(run, { ...properties, key: latest.value.stateCode });
  views.set(name, { view, latest });
  return view;
}
