import type { ComponentChildren } from 'preact';
import { Spinner } from '../feedback/spinner.tsx';
import { computeDialogWidth } from '../frame/screen_metrics.ts';
import { colors } from '../frame/theme.ts';
import { Text, type TextProps } from '../text/text.tsx';
import { Icon, type IconName } from './icon.tsx';
import { Pressable } from './pressable.tsx';

interface PrimaryButtonProps {
  label?: string;
  /** Replaces the label. */
  children?: ComponentChildren;
  onPress?: () => void;
  /** See `Pressable`. */
  commits?: boolean;
  /** See `Pressable`. */
  since?: number;
  enabled?: boolean;
  /** Shows a spinner in place of the label while the button's action runs. */
  busy?: boolean;
  /** Defaults to the width of a dialog. */
  width?: number | string;
  height?: number;
  radius?: number;
  color?: string;
  labelStyle?: Pick<TextProps, 'size' | 'weight' | 'color' | 'spacing'>;
}

export function PrimaryButton({ enabled = true, busy = false, height = 52, ...props }: PrimaryButtonProps) {
  const able = enabled && !busy;
  return (
    <Pressable
      commits={props.commits}
      since={props.since}
      disabled={!able}
      onPress={able ? props.onPress : undefined}
      label={busy ? props.label : undefined}
      style={{
        display: 'flex',
        flex: 'none',
        alignItems: 'center',
        justifyContent: 'center',
        width: props.width ?? computeDialogWidth(),
        maxWidth: '100%',
        height,
        borderRadius: props.radius ?? 5,
        background: able ? (props.color ?? colors.accent) : colors.disabled,
      }}
    >
      {busy ? <Spinner size={16} /> : (props.children ?? label(props, able))}
    </Pressable>
  );
}

/** A light label is unreadable on the light grey of a disabled button. */
function label({ label, labelStyle }: PrimaryButtonProps, able: boolean) {
  return (
    <Text
      lines={1}
      size="title"
      weight={600}
      spacing={0.5}
      {...labelStyle}
      color={able ? (labelStyle?.color ?? colors.lightText) : colors.faintText}
    >
      {label}
    </Text>
  );
}

interface TappableBarProps {
  height: number;
  /** Without it the bar is a plain box. */
  onPress?: () => void;
  children?: ComponentChildren;
}

export function TappableBar({ height, onPress, children }: TappableBarProps) {
  const style = {
    display: 'flex',
    flex: 'none',
    alignItems: 'center',
    justifyContent: 'center',
    width: '100%',
    minHeight: height, // larger text may need more
    padding: '4px 20px',
    background: colors.bar,
  };
  if (!onPress) return <div style={style}>{children}</div>;
  return (
    <Pressable onPress={onPress} style={style}>
      {children}
    </Pressable>
  );
}

interface IconButtonProps {
  icon: IconName;
  /** The accessible name. */
  label: string;
  onPress: () => void;
  /** See `Pressable`. */
  commits?: boolean;
  size?: number;
  color?: string;
  disabled?: boolean;
  keepsFocus?: boolean;
  tabStop?: boolean;
}

/** An icon button of 44 by 44. */
export function IconButton({ icon, size = 24, color = colors.lightText, ...press }: IconButtonProps) {
  return (
    <Pressable
      {...press}
      style={{ display: 'grid', placeItems: 'center', flex: 'none', width: 44, height: 44 }}
    >
      <Icon name={icon} size={size} color={color} />
    </Pressable>
  );
}

/** A line one device pixel thick. */
export function HairlineDivider() {
  return <div style={{ flex: 'none', borderTop: `0.2px solid ${colors.hairline}` }} />;
}
