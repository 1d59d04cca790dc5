import type { ComponentChildren } from 'preact';
import { Row } from '../frame/layout.tsx';
import { colors } from '../frame/theme.ts';
import { Text } from '../text/text.tsx';
import { TappableBar } from './buttons.tsx';
import { Icon } from './icon.tsx';

interface SettingRowProps {
  title: string;
  height?: number;
  /** The current value as text. */
  detail?: ComponentChildren;
  /** A row that opens something ends with an arrow. */
  onPress?: () => void;
  /** A switch or another control at the end. */
  control?: ComponentChildren;
  /** Disabled, and drawn faintly. */
  faint?: boolean;
}

export function SettingRow(props: SettingRowProps) {
  const { title, height = 56, detail, onPress, control, faint } = props;
  return (
    <TappableBar height={height} onPress={onPress}>
      <Row gap={12} grow={1} style={{ opacity: faint ? 0.4 : undefined }}>
        <Text size="medium" weight={500} grow={1}>
          {title}
        </Text>
        {detail !== undefined && (
          <Text size="body" color={colors.faintText} lines={1} style={{ maxWidth: '55%' }}>
            {detail}
          </Text>
        )}
        {control ?? (onPress && <Icon name="forward" size={14} color={colors.faintText} />)}
      </Row>
    </TappableBar>
  );
}
