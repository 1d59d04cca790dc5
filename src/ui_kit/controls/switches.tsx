/*
 * Draws a switch and a checkbox over one shared control, differing only in role and content.
 * Neither keeps state: the caller passes `on` and must render again with the new value after
 * `onChange`.
 */
import type { ComponentChildren } from 'preact';
import { Icon } from './icon.tsx';
import { Pressable } from './pressable.tsx';
import './switches.css';

interface SwitchProps {
  /** The accessible name. */
  label: string;
  on: boolean;
  onChange: (on: boolean) => void;
}

export function Switch(props: SwitchProps) {
  return (
    <OnOffControl role="switch" {...props}>
      <SwitchTrack />
    </OnOffControl>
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

export function Checkbox(props: SwitchProps) {
  return (
    <OnOffControl role="checkbox" {...props}>
      <div class="checkbox-box">
        <Icon name="check" size={13} style={{ strokeWidth: 3 }} />
      </div>
    </OnOffControl>
  );
}

interface OnOffControlProps extends SwitchProps {
  role: 'switch' | 'checkbox';
  children: ComponentChildren;
}

/**
 * `control` carries the role, label and children on to `Pressable`, which turns `selected` into
 * `aria-checked` for both roles. With `on` true, a press reports false.
 */
function OnOffControl({ on, onChange, ...control }: OnOffControlProps) {
  return <Pressable {...control} selected={on} onPress={() => onChange(!on)} style={{ flex: 'none' }} />;
}
