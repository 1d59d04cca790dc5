import { expect, test } from 'vitest';
import { render } from '#testing/render.tsx';
import { flyFrom, SharedElement } from './shared_element.tsx';

test('a picture flies in once from the tapped card', async () => {
  const page = (name: string) => (
    <SharedElement key={name} tag="7">
      <div data-testid={name} style={{ width: 100, height: 100 }} />
    </SharedElement>
  );
  const card = <div key="card" data-testid="card" style={{ width: 50, height: 50, marginLeft: 300 }} />;
  const view = render([card]);
  const flightOf = (name: string) => view.getByTestId(name).element().parentElement!.getAnimations()[0];
  render([card, page('not tapped')]);
  expect(flightOf('not tapped')).toBeUndefined();
  flyFrom(view.getByTestId('card').element() as HTMLElement, '7');
  render([card, page('tapped')]);
  const flight = flightOf('tapped')?.effect as KeyframeEffect | undefined;
  expect(flight?.getKeyframes()[0]?.transform).toContain('scale(0.5)');
  render([card, page('opened again')]);
  expect(flightOf('opened again')).toBeUndefined();
});
