import { useComputed } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useContext } from 'preact/hooks';
import { IconButton } from './buttons.tsx';
import { LayerContext, usePageTitle } from './layers/use_layers.ts';
import { Row } from './layout.tsx';
import './page_frame.css';
import { Text } from './text.tsx';
import { texts } from './texts.ts';
import { colors, textStyles } from './theme.ts';

interface PageFrameProps {
  title?: ComponentChildren;
  /** In place of leaving the page. Null: without a back button, as the first page is anyway. */
  onBack?: (() => void) | null;
  /** In place of the back button. */
  leading?: ComponentChildren;
  actions?: ComponentChildren;
  /** The bar lies over the body, which begins at the top edge of the screen. */
  transparent?: boolean;
  /** False for a body that scrolls by itself, a list for instance. */
  scrolls?: boolean;
  /** Stays at the bottom, above an open keyboard. */
  footer?: ComponentChildren;
  background?: string;
  /** The bar's title and button are dark, on a light background. */
  light?: boolean;
  children?: ComponentChildren;
}

/** A page with its bar: back, title and actions at the top, what it shows below. */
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
      {props.footer && <footer class="page-footer">{props.footer}</footer>}
    </div>
  );
}

/** What the system's Back does; nothing where the view's page is the first one, or no page at all. */
function useLeave(): (() => void) | undefined {
  const layer = useContext(LayerContext);
  const first = useComputed(() => !layer || layer.stack.layers.value[0] === layer);
  return first.value ? undefined : () => void layer?.stack.back();
}
