import type { ComponentChildren } from 'preact';
import { useEffect, useState } from 'preact/hooks';
import { afterFrame } from '#core/after_frame.ts';

/** Renders less important content a frame later, so that the rest of the page appears sooner. */
export function RenderLater({ children }: { children: ComponentChildren }) {
  const [due, setDue] = useState(false);
  useEffect(() => afterFrame(() => setDue(true)), []);
  return due ? children : null;
}
