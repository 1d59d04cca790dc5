// Must be loaded before any view, in the application and in tests.
// Makes views render again when a signal they read changes.
import '@preact/signals';
import { options, type VNode } from 'preact';
import { ValueHolder } from '#core/value_holder.ts';

// Preact recognises signals in the markup by their constructor, so a holder takes over that of a signal.
Reflect.deleteProperty(ValueHolder.prototype, 'constructor');

/** Style properties whose numbers have no unit. All other numbers are pixels. */
const PLAIN = new Set(
  [
    'animationIterationCount aspectRatio borderImageOutset borderImageSlice borderImageWidth columnCount columns',
    'fillOpacity flex flexGrow flexShrink floodOpacity fontWeight gridArea gridColumn gridColumnEnd',
    'gridColumnStart gridRow gridRowEnd gridRowStart initialLetter lineClamp lineHeight opacity order orphans',
    'scale stopOpacity strokeDasharray strokeDashoffset strokeMiterlimit strokeOpacity strokeWidth tabSize',
    'WebkitLineClamp widows zIndex zoom',
  ].flatMap((names) => names.split(' ')),
);

// `preact/compat` does the same for React libraries. It loads with the first of them, which keeps the sign-in
// page fast.
const before = options.vnode;
options.vnode = (vnode) => {
  const { type, props } = vnode as VNode<{ style?: unknown }>;
  if (typeof type === 'string' && props.style?.constructor === Object) props.style = inPixels(props.style);
  before?.(vnode);
};

function inPixels(style: object): object {
  let changed: Record<string, unknown> | undefined;
  for (const [name, value] of Object.entries(style)) {
    if (typeof value !== 'number' || name.startsWith('--') || PLAIN.has(name)) continue;
    changed ??= { ...style };
    changed[name] = `${value}px`;
  }
  return changed ?? style;
}
