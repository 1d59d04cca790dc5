import type { ComponentChildren } from 'preact';
import { useEffect, useState } from 'preact/hooks';
import { afterFrame } from '#core/after_frame.ts';

/** False while a view draws its first frame, then true. Views that draw much begin with a part of it. */
export function useFirstFrameDrawn(): boolean {
  const [drawn, setDrawn] = useState(false);
  useEffect(() => afterFrame(() => setDrawn(true)), []);
  return drawn;
}

/** Renders less important content a frame later, so that the rest of the page appears sooner. */
export function RenderLater({ children }: { children: ComponentChildren }) {
  return useFirstFrameDrawn() ? children : null;
}
