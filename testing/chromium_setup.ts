import '#ui_kit/frame/preact_setup.ts';
import { afterEach } from 'vitest';
import { finishPress } from '#ui_kit/controls/run_after_press.ts';
import { clear } from './render.tsx';

addEventListener('click', finishPress); // a test checks the effect right after the click
afterEach(clear);
