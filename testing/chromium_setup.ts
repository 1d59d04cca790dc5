import '#ui_kit/preact_setup.ts';
import { afterEach } from 'vitest';
import { clear } from './render.tsx';

afterEach(clear);
