import './skeleton.css';

/** A placeholder for content that is still loading. */
export function Skeleton({ width = '100%', height = 14, radius = 7 }: SkeletonProps) {
  return <div class="skeleton" aria-hidden="true" style={{ width, height, borderRadius: radius }} />;
}

interface SkeletonProps {
  width?: number | string;
  height?: number | string;
  radius?: number;
}
