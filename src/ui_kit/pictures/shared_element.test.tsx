/*
 * Checks the flight from a tapped card to the page it opens, by reading the animations on the
 * element that `SharedElement` puts around its child. `flyFrom` has to come before the render that
 * mounts the page, since the tag is compared when the page is laid out.
 */
import { expect, test } from 'vitest';
import { render } from '#testing/render.tsx';
import { PagePosition } from '../pager/page_position.ts';
import { Pager } from '../pager/pager.tsx';
import { flyFrom, SharedElement } from './shared_element.tsx';

test('a picture flies in once from the tapped card', async () => {
  // The tag stays the same while the key changes, so each name mounts a new page and only
  // `flyFrom` decides whether it flies.
  const page = (name: string) => (
    <SharedElement key={name} tag="7">
      <div data-testid={name} style={{ width: 100, height: 100 }} />
    </SharedElement>
  );
  const card = <div key="card" data-testid="card" style={{ width: 50, height: 50, marginLeft: 300 }} />;
  const view = render([card]);
  const flightOf = async (name: string) => {
    // The flight starts in a microtask queued by the layout effect; this lets it run first.
    await Promise.resolve();
    return view.getByTestId(name).element().parentElement!.getAnimations()[0];
  };
  render([card, page('not tapped')]);
  expect(await flightOf('not tapped')).toBeUndefined();
  flyFrom(view.getByTestId('card').element() as HTMLElement, '7');
  render([card, page('tapped')]);
  const flight = (await flightOf('tapped'))?.effect as KeyframeEffect | undefined;
  // The card is 50 wide and the page's picture 100, so it starts at 50 / 100 = 0.5.
  expect(flight?.getKeyframes()[0]?.transform).toContain('scale(0.5)');
  // The first flight used up the remembered card.
  render([card, page('opened again')]);
  expect(await flightOf('opened again')).toBeUndefined();
});

test('a picture on a later page of a pager starts at the card too', async () => {
  const pages = new PagePosition(2);
  const card = <div key="card" data-testid="card" style={{ height: 100 }} />;
  const view = render([card]);
  flyFrom(view.getByTestId('card').element() as HTMLElement, '2');
  render([
    card,
    <div key="pager" style={{ height: 400 }}>
      <Pager
        pages={pages}
        count={4}
        axis="y"
        renderPage={(at) => (
          <SharedElement tag={String(at)}>
            <div data-testid={`picture ${at}`} style={{ height: 100 }} />
          </SharedElement>
        )}
      />
    </div>,
  ]);
  const picture = view.getByTestId('picture 2').element();
  await expect.poll(() => picture.parentElement!.getAnimations()).toHaveLength(1);
  const [flight] = picture.parentElement!.getAnimations();
  // Held at its first frame, the picture must lie on the card. Had the places been measured before
  // the pager scrolled to page 2, it would be off by the distance scrolled.
  flight!.pause();
  flight!.currentTime = 0;
  expect(picture.getBoundingClientRect().top).toBeCloseTo(
    view.getByTestId('card').element().getBoundingClientRect().top,
  );
});
