import './skeleton.css';

/** Holds the place of something that is on its way. */
export function Skeleton({ width = '100%', height = 14, radius = 7 }: SkeletonProps) {
  return <div class="skeleton" aria-hidden="true" style={{ width, height, borderRadius: radius }} />;
}

interface SkeletonProps {
  width?: number | string;
  height?: number | string;
  radius?: number;
}
