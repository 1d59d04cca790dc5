import '#ui_kit/frame/preact_setup.ts';
import { startApplication } from '#app/start_application.tsx';

// Apart from this file's own run: for each socket that is opened within that, the browser reads the file anew.
queueMicrotask(() => void startApplication(document.getElementById('app')!));
