import type { ComponentChildren } from 'preact';
import { IconButton } from './buttons.tsx';
import { Row } from './layout.tsx';
import './page_frame.css';
import { Text } from './text.tsx';
import { texts } from './texts.ts';
import { textStyles } from './theme.ts';

export interface PageFrameProps {
  title?: ComponentChildren;
  /** Shows the back button. */
  onBack?: () => void;
  actions?: ComponentChildren;
  /** The bar lies over the body, which begins at the top edge of the screen. */
  transparent?: boolean;
  /** False for a body that scrolls by itself, a list for instance. */
  scrolls?: boolean;
  /** Stays at the bottom, above an open keyboard. */
  footer?: ComponentChildren;
  background?: string;
  children?: ComponentChildren;
}

/** A page with its bar: back, title and actions at the top, what it shows below. */
export function PageFrame({ transparent = false, scrolls = true, ...props }: PageFrameProps) {
  return (
    <div
      class={transparent ? 'page-frame transparent' : 'page-frame'}
      style={{ background: props.background }}
    >
      <header class="page-bar">
        <div>{props.onBack && <IconButton icon="back" label={texts.back} onPress={props.onBack} />}</div>
        <Text as="h1" lines={1} {...textStyles.barTitle}>
          {props.title}
        </Text>
        <Row>{props.actions}</Row>
      </header>
      <main class={scrolls ? 'page-body scrolls' : 'page-body'}>{props.children}</main>
      {props.footer}
    </div>
  );
}
