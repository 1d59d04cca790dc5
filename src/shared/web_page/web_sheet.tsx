import { Box } from '#ui_kit/frame/layout.tsx';
import { screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import type { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { texts } from '../texts.ts';
import type { WebPageConfig } from './web_page.ts';
import { useWebPage, WebPageView } from './web_page_view.tsx';

interface WebSheetOptions extends Partial<WebPageConfig> {
  readonly address: URL;
  /** The maximum height as a share of the screen. A page that reports a smaller height gets only that. */
  readonly share?: number;
}

/** Shows a web page in a sheet. Resolves when the sheet is closed. */
export async function openWebSheet(layers: LayerStack, options: WebSheetOptions): Promise<void> {
  await layers.sheet(() => <WebSheet {...options} />, { label: texts.webPage });
}

function WebSheet({ share = 0.75, ...config }: WebSheetOptions) {
  const layer = useLayer();
  const page = useWebPage({ onClose: () => layer.close(), ...config });
  const most = screenMetrics.value.height * share;
  return (
    <Box clip height={Math.min(page.height.value || most, most)} style={{ borderRadius: '10px 10px 0 0' }}>
      <WebPageView page={page} />
    </Box>
  );
}
