/*
 * Splits a text at its web addresses and draws those parts as links that go through the
 * `LinkOpener` lent to the view.
 */
import type { ComponentChildren } from 'preact';
import { addressInText } from '#data/web_address.ts';
import { runAfterPress } from '#ui_kit/controls/run_after_press.ts';
import { useOpenLink } from './open_link.ts';

/** Matches web addresses. The group keeps them when a text is split. */
const address = new RegExp(`(${addressInText.source})`, addressInText.flags);

/** Renders a text with its web addresses as links. */
export function withLinks(text: string): ComponentChildren {
  return address.test(text) ? <LinkedText text={text} /> : text;
}

function LinkedText({ text }: { text: string }) {
  const openLink = useOpenLink();
  return (
    <>
      {text.split(address).map((part, at) =>
        at % 2 === 0 ? (
          part
        ) : (
          <a
            key={at}
            href={part}
            onClick={(event) => {
              // Otherwise the browser would follow the `href` itself, past the checks of the
              // opener.
              event.preventDefault();
              runAfterPress(() => openLink(part));
            }}
            onAuxClick={(event) => event.preventDefault()}
            style={{ textDecoration: 'underline', textUnderlineOffset: 3, wordBreak: 'break-all' }}
          >
            {part}
          </a>
        ),
      )}
    </>
  );
}
