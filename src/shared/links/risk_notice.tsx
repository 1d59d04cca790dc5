import { colors, type TextSize } from '#ui_kit/frame/theme.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { texts } from '../texts.ts';

/** Explains the security warning that some phones show for the application. */
export function RiskNotice({ size }: { size: TextSize }) {
  return (
    <Text
      as="p"
      size={size}
      lineHeight={1.5}
      color={colors.greyText}
      align="center"
      style={{ whiteSpace: 'pre-line' }}
    >
      {texts.riskNotice}
    </Text>
  );
}
