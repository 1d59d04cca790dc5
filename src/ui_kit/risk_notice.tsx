import { Text } from './text.tsx';
import { texts } from './texts.ts';
import { colors } from './theme.ts';

/** For whoever is warned of the application by their phone. */
export function RiskNotice({ size }: { size: number }) {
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
