import '#ui_kit/frame/preact_setup.ts';
import { afterEach, expect } from 'vitest';
import { finishPress } from '#ui_kit/controls/run_after_press.ts';
import { clear } from './render.tsx';

addEventListener('click', finishPress); // a test checks the effect right after the click
afterEach(clear);
/** A test that zooms the browser's page or changes its size shifts the touches of all later ones. */
afterEach(() => expect(window.top?.visualViewport?.scale, 'left zoomed').toBe(1));
