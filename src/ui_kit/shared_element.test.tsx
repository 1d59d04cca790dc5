/*
 * Renders several elements under one tag in two rounds, then counts the animations running on each
 * one's wrapper.
 */
import { expect, test } from 'vitest';
import { render } from '#testing/render.tsx';
import { SharedElement } from './shared_element.tsx';

test('a picture flies to the page that it opens, not to the next list that shows it', async () => {
  const picture = (name: string, flies?: boolean) => (
    <SharedElement key={name} tag="7" flies={flies}>
      <div data-testid={name} style={{ width: 100, height: 100 }} />
    </SharedElement>
  );
  // The test id sits on the inner div, while `SharedElement` animates the wrapper around it, hence
  // `parentElement`. `view` is read only when this is called.
  const flightsOf = (name: string) => view.getByTestId(name).element().parentElement!.getAnimations().length;
  const view = render([picture('card')]);
  await expect.element(view.getByTestId('card')).toBeInTheDocument();
  render([picture('card'), picture('other card'), picture('page', true)]);
  await expect.element(view.getByTestId('page')).toBeInTheDocument();
  expect(['card', 'other card', 'page'].map(flightsOf)).toEqual([0, 0, 1]);
});
