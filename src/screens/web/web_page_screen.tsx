/*
 * Opens an address in a web view inside a page frame whose title follows the page. The close
 * button in the bar and the web page's `onClose` end in the same call, which closes the layer.
 */
import { useWebPage, WebPageView } from '#shared/web_page/web_page_view.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Center } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { texts } from './texts.ts';

/** Any web page, below a bar with its title. */
export function WebPageScreen({ address }: { address: URL }) {
  const layer = useLayer();
  // Unlike the help page, this does not set `givesToken`, so the hook's default applies.
  const page = useWebPage({ address, onClose: () => layer.close() });
  return (
    <PageFrame
      title={page.title.value}
      leading={<CloseButton onPress={() => layer.close()} />}
      scrolls={false}
    >
      <WebPageView page={page} />
    </PageFrame>
  );
}

/**
 * The padding adds 4 on each side of the circle of 36, so the pressable area measures 44.
 */
function CloseButton({ onPress }: { onPress: () => void }) {
  return (
    <Pressable label={texts.close} onPress={onPress} style={{ padding: 4 }}>
      <Center width={36} height={36} radius={18} background={colors.field}>
        <Icon name="close" size={16} color={colors.lightText} />
      </Center>
    </Pressable>
  );
}
