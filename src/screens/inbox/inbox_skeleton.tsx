/*
 * Draws six static rows, each a circle and two bars, in place of the list while it loads.
 */
import { Column, Row } from '#ui_kit/frame/layout.tsx';
import { Skeleton } from '#ui_kit/pictures/skeleton.tsx';

/** Placeholder rows while the inbox loads. */
export function InboxSkeleton() {
  // Each width doubles as its row's key, so the six numbers must stay different from one another.
  return (
    <Column width="100%" style={{ alignSelf: 'start' }}>
      {[96, 128, 72, 110, 84, 120].map((width) => (
        <Row key={width} gap={12} height={72} padding={[0, 15]}>
          <Skeleton width={48} height={48} radius={24} />
          <Column gap={10} grow={1}>
            <Skeleton width={width} height={15} />
            <Skeleton width="70%" height={12} />
          </Column>
        </Row>
      ))}
    </Column>
  );
}
