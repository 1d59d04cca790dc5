/*
 * Fills a titled page frame with one centred notice. Whether the page can go back depends on where
 * its own layer stands in the stack.
 */
import { EmptyStateView } from '#ui_kit/empty_state_view.tsx';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { Center } from '#ui_kit/layout.tsx';
import { PageFrame } from '#ui_kit/page_frame.tsx';
import { texts } from './texts.ts';

/** Stands where a page is still to be built. */
export function FuturePage({ title }: { title: string }) {
  const layer = useLayer();
  // The first layer gets no onBack, since no layer comes before it to return to.
  const isFirst = layer.stack.layers.value[0] === layer;
  return (
    <PageFrame title={title} onBack={isFirst ? undefined : () => layer.close()}>
      <Center grow={1}>
        <EmptyStateView message={texts.futurePage} />
      </Center>
    </PageFrame>
  );
}
