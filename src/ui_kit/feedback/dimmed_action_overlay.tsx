import { shade } from '#ui_kit/frame/theme.ts';
import { Pressable } from '../controls/pressable.tsx';
import { Column } from '../frame/layout.tsx';
import { colors } from '../frame/theme.ts';
import { PaintedTextOverlay } from '../painting/painted_text_overlay.tsx';
import { Text } from '../text/text.tsx';

interface DimmedActionOverlayProps {
  /** A faint text repeated over the covered view. */
  layerText: string;
  title: string;
  label: string;
  onAction: () => void;
  /** The height that other views take at the bottom, in pixels. */
  above?: number;
}

/** Dims a view and shows a button that the person must press to continue. */
export function DimmedActionOverlay({ layerText, above = 0, ...props }: DimmedActionOverlayProps) {
  return (
    <Column
      align="center"
      justify="end"
      gap={12}
      background={shade(60)}
      style={{ position: 'absolute', inset: 0, paddingBottom: 60 + above }}
    >
      <PaintedTextOverlay text={layerText} />
      <Text size="title" weight={600} color="#fff" align="center">
        {props.title}
      </Text>
      <Pressable
        onPress={props.onAction}
        style={{ padding: '5px 10px', borderRadius: 10, background: colors.accent }}
      >
        <Text size="large" weight={600} color="#fff">
          {props.label}
        </Text>
      </Pressable>
    </Column>
  );
}
