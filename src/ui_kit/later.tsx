import type { ComponentChildren } from 'preact';
import { useEffect, useState } from 'preact/hooks';
import { afterFrame } from '#core/after_frame.ts';

/** What a page can be used without. It comes a frame later, so that the rest is there sooner. */
export function Later({ children }: { children: ComponentChildren }) {
  const [due, setDue] = useState(false);
  useEffect(() => afterFrame(() => setDue(true)), []);
  return due ? children : null;
}
