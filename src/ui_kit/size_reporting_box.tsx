import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';

interface SizeReportingBoxProps {
  /** Called after every layout; true when the size is another than before. */
  onLayout: (changed: boolean) => void;
  inline?: boolean;
  children?: ComponentChildren;
}

/** As large as its child, and tells when that changes. */
export function SizeReportingBox({ onLayout, inline, children }: SizeReportingBoxProps) {
  const element = useRef<HTMLDivElement>(null);
  const size = useRef<string>(undefined);
  const latest = useRef(onLayout);
  latest.current = onLayout;

  const report = () => {
    const box = element.current?.getBoundingClientRect();
    const next = `${box?.width} ${box?.height}`;
    const changed = next !== size.current;
    size.current = next;
    latest.current(changed);
  };
  useLayoutEffect(report);
  useLayoutEffect(() => {
    // Changes that no rendering of this view caused: a picture that arrived, a font.
    const sizes = new ResizeObserver(() => {
      const box = element.current?.getBoundingClientRect();
      if (`${box?.width} ${box?.height}` !== size.current) report();
    });
    if (element.current) sizes.observe(element.current);
    return () => sizes.disconnect();
  }, []);
  return (
    <div ref={element} style={{ display: inline ? 'inline-block' : 'flow-root' }}>
      {children}
    </div>
  );
}
