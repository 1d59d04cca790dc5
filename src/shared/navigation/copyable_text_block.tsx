/*
 * Shows a text with a pressable label below it that writes the text to the clipboard. The label
 * promises help, and copying goes on to open it, only if the caller passed `onHelp` and the user's
 * settings hold a help address that parses. The plain label is there from the first render and
 * changes when the settings arrive, so copying does not wait for them.
 */
import { useEffect, useState } from 'preact/hooks';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import { Platform } from '#platform/platform.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Center } from '#ui_kit/frame/layout.tsx';
import { colors, textSizes } from '#ui_kit/frame/theme.ts';
import { useHolder, useOptionalHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { texts } from '../texts.ts';

/** How long to wait for the help address before the block is shown without it. */
const HELP_TIMEOUT_MS = 1000;

interface CopyableTextBlockProps {
  text: string;
  /** Opens the service's help page, where there is one. */
  onHelp?: () => void;
}

/** A text, such as an error report, with a button that copies it. */
export function CopyableTextBlock({ text, onHelp }: CopyableTextBlockProps) {
  const { clipboard } = useHolder(Platform);
  const settings = useOptionalHolder(CurrentUserStore);
  const layers = useLayers();
  const run = useRunAction();
  const [hasHelp, setHasHelp] = useState(false);
  const helps = hasHelp && onHelp !== undefined;
  // Without a store nothing is awaited. If the settings fail or take too long, the empty handler
  // swallows the rejection and `hasHelp` stays false, which leaves a block that only copies.
  useEffect(() => {
    settings?.ready(AbortSignal.timeout(HELP_TIMEOUT_MS)).then(
      ({ helpUrl }) => setHasHelp(tryParseUri(helpUrl) !== null),
      () => {},
    );
  }, [settings]);
  const copied = () => {
    layers.toast(texts.copied);
    if (helps) onHelp();
  };
  return (
    <Center padding={[0, 20]} background={colors.background}>
      <Text size="body" color={colors.greyText} align="center" lines={4}>
        {text}
      </Text>
      <Pressable
        onPress={() => void run(() => clipboard.write(text), copied, { overlay: false })}
        style={{ padding: 20, color: colors.accent, fontSize: textSizes.body }}
      >
        {helps ? texts.copyForHelp : texts.copyText}
      </Pressable>
    </Center>
  );
}
