import type { ComponentChildren } from 'preact';
import { useContext, useState } from 'preact/hooks';
import type { ReadonlySignal } from '#core/value_holder.ts';
import { IconButton } from '../controls/buttons.tsx';
import { LayerContext, usePageTitle } from '../layers/use_layers.ts';
import { Row } from './layout.tsx';
import './page_frame.css';
import { Text } from '../text/text.tsx';
import { texts } from '../texts.ts';
import { colors, textStyles } from './theme.ts';

interface PageFrameProps {
  title?: ComponentChildren;
  /** Replaces the action of the back button. Null removes the button, which the first page never has. */
  onBack?: (() => void) | null;
  /** Replaces the back button. */
  leading?: ComponentChildren;
  actions?: ComponentChildren;
  /** The bar overlaps the body, which starts at the top edge of the screen. */
  transparent?: boolean;
  /** False for a body that scrolls by itself, such as a list. */
  scrolls?: boolean;
  /** Fixed at the bottom, above an open keyboard. */
  footer?: ComponentChildren;
  /** True while the footer takes the place of the keyboard, which is closing. */
  overKeyboard?: ReadonlySignal<boolean>;
  background?: string;
  /** Draws the bar's title and button dark, for a light background. */
  light?: boolean;
  children?: ComponentChildren;
}

/** The frame of a page: a bar with back button, title and actions, and the body below. */
export function PageFrame({ transparent = false, scrolls = true, ...props }: PageFrameProps) {
  const leave = useLeave();
  const onBack = props.onBack === undefined ? leave : props.onBack;
  usePageTitle(typeof props.title === 'string' ? props.title : undefined);
  const ink = props.light ? { color: colors.darkText } : undefined;
  return (
    <div
      class={transparent ? 'page-frame transparent' : 'page-frame'}
      style={{ background: props.background }}
    >
      <header class="page-bar">
        <div>
          {props.leading ??
            (onBack && <IconButton icon="back" label={texts.back} onPress={onBack} {...ink} />)}
        </div>
        <Text as={props.title ? 'h1' : 'span'} lines={1} {...textStyles.barTitle} {...ink}>
          {props.title}
        </Text>
        <Row>{props.actions}</Row>
      </header>
      <main class={scrolls ? 'page-body scrolls' : 'page-body'}>{props.children}</main>
      {props.footer && <Footer overKeyboard={props.overKeyboard}>{props.footer}</Footer>}
    </div>
  );
}

interface FooterProps {
  overKeyboard: ReadonlySignal<boolean> | undefined;
  children: ComponentChildren;
}

function Footer({ overKeyboard, children }: FooterProps) {
  return (
    <footer class={overKeyboard?.value ? 'page-footer over-keyboard' : 'page-footer'}>{children}</footer>
  );
}

/** Returns the function that goes back like the system's Back. Undefined on the first page and outside of pages. */
function useLeave(): (() => void) | undefined {
  const layer = useContext(LayerContext);
  // Decided once: while the first page leaves, its successor has already taken its place.
  const [first] = useState(() => !layer || layer.stack.layers.peek()[0] === layer);
  return first ? undefined : () => void layer?.stack.back();
}
