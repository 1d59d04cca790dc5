/*
 * Centres a picture, the given text and a fixed "still to come" line over a soft glow from the top
 * edge. The bottom padding follows the --inset-bottom variable.
 */
import type { ComponentChildren } from 'preact';
import { LanternArt } from '#ui_kit/illustration.tsx';
import { Center } from '#ui_kit/layout.tsx';
import { Text } from '#ui_kit/text.tsx';
import { colors } from '#ui_kit/theme.ts';
import { texts } from './texts.ts';

/** Stands where a tab's page is still to be built, and says what it will be. */
export function PageToCome({ text, art = <LanternArt /> }: { text: string; art?: ComponentChildren }) {
  // Leaving art out draws the lantern; passing null draws no picture, since the default applies
  // only to undefined.
  return (
    <Center
      height="100%"
      gap={10}
      padding={[0, 36]}
      style={{
        paddingBottom: 'var(--inset-bottom)',
        background: `radial-gradient(120% 60% at 50% 0, #2b1c38, ${colors.background})`,
      }}
    >
      {art}
      <Text
        size={16}
        weight={500}
        color={colors.nameText}
        align="center"
        lineHeight={1.5}
        style={{ textWrap: 'balance' }}
      >
        {text}
      </Text>
      <Text size={13} color={colors.faintText}>
        {texts.stillToCome}
      </Text>
    </Center>
  );
}
