import '#ui_kit/frame/preact_setup.ts';
import { startApplication } from '#app/start_application.tsx';

// In a microtask, after this file has run: the browser reads the file again for each socket opened during its run.
queueMicrotask(() => void startApplication(document.getElementById('app')!));
