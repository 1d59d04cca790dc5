import { Icon } from './icon.tsx';
import { Pressable } from './pressable.tsx';
import './switches.css';

interface SwitchProps {
  /** The accessible name. */
  label: string;
  on: boolean;
  onChange: (on: boolean) => void;
}

export function Switch({ label, on, onChange }: SwitchProps) {
  return (
    <Pressable
      role="switch"
      label={label}
      selected={on}
      onPress={() => onChange(!on)}
      style={{ flex: 'none' }}
    >
      <SwitchTrack />
    </Pressable>
  );
}

/** The look of a switch, for a row that is the control itself. */
export function SwitchTrack() {
  return (
    <div class="switch-track">
      <div class="switch-thumb" />
    </div>
  );
}

export function Checkbox({ label, on, onChange }: SwitchProps) {
  return (
    <Pressable
      role="checkbox"
      label={label}
      selected={on}
      onPress={() => onChange(!on)}
      style={{ flex: 'none' }}
    >
      <div class="checkbox-box">
        <Icon name="check" size={13} style={{ strokeWidth: 3 }} />
      </div>
    </Pressable>
  );
}
