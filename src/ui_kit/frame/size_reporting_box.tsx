import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';

interface SizeReportingBoxProps {
  /** Called after every layout, with whether the size has changed. */
  onLayout: (changed: boolean) => void;
  inline?: boolean;
  children?: ComponentChildren;
}

/** A box as large as its child that reports when its size changes. */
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
    // Also reports changes without a render, such as a loaded picture or font.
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
