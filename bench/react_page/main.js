/*
 * Renders one paragraph with React into the element `app`.
 */
import { createElement } from 'react';
import { createRoot } from 'react-dom/client';

createRoot(document.getElementById('app')).render(createElement('p', null, '你好'));
