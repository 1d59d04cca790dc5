/*
 * Two on/off controls built on `Pressable`, which differ in role and in what they draw. Neither
 * keeps state: the caller owns the value, and a press only asks for the opposite one.
 */
import { Icon } from './icon.tsx';
import { Pressable } from './pressable.tsx';
import './switches.css';

interface SwitchProps {
  /** The accessible name. */
  label: string;
  /**
   * While this is false a press calls `onChange(true)`; `selected` stays false until the caller
   * renders with the new value.
   */
  on: boolean;
  onChange: (on: boolean) => void;
  disabled?: boolean;
}

export function Switch({ label, on, onChange, disabled }: SwitchProps) {
  return (
    <Pressable
      role="switch"
      label={label}
      selected={on}
      disabled={disabled}
      onPress={() => onChange(!on)}
      style={{ flex: 'none', opacity: disabled ? 0.4 : undefined }}
    >
      <SwitchTrack />
    </Pressable>
  );
}

/** How a switch looks, without being one. */
export function SwitchTrack() {
  // Gets no `on`, so the markup is the same in both states.
  return (
    <div class="switch-track">
      <div class="switch-thumb" />
    </div>
  );
}

export function Checkbox({ label, on, onChange, disabled }: SwitchProps) {
  return (
    <Pressable
      role="checkbox"
      label={label}
      selected={on}
      disabled={disabled}
      onPress={() => onChange(!on)}
      style={{ flex: 'none', opacity: disabled ? 0.4 : undefined }}
    >
      <div class="checkbox-box">
        <Icon name="check" size={13} style={{ strokeWidth: 3 }} />
      </div>
    </Pressable>
  );
}
