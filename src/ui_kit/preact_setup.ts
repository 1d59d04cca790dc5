// Loaded before any view, by the application and by the tests of views alike.
// Lets a view follow the signals that it reads.
import '@preact/signals';
import { options, type VNode } from 'preact';
import { ValueHolder } from '#core/value_holder.ts';

// Preact knows what may stand in the markup by its constructor. A holder takes over that of a signal.
Reflect.deleteProperty(ValueHolder.prototype, 'constructor');

/** Numbers in styles are pixels, but for these, which count or measure by themselves. */
const PLAIN = new Set(
  [
    'animationIterationCount aspectRatio borderImageOutset borderImageSlice borderImageWidth columnCount columns',
    'fillOpacity flex flexGrow flexShrink floodOpacity fontWeight gridArea gridColumn gridColumnEnd',
    'gridColumnStart gridRow gridRowEnd gridRowStart initialLetter lineClamp lineHeight opacity order orphans',
    'scale stopOpacity strokeDasharray strokeDashoffset strokeMiterlimit strokeOpacity strokeWidth tabSize',
    'WebkitLineClamp widows zIndex zoom',
  ].flatMap((names) => names.split(' ')),
);

// `preact/compat` does the same for libraries made for React. It comes with the first of them: a newcomer's
// first page is there sooner without it.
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
