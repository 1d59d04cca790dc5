import '#ui_kit/preact_setup.ts';
import { afterEach } from 'vitest';
import { finishPress } from '#ui_kit/answer_first.ts';
import { clear } from './render.tsx';

addEventListener('click', finishPress); // a test looks right after a click at what it has done
afterEach(clear);
