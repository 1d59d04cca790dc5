import '#ui_kit/frame/preact_setup.ts';
import { startApplication } from '#app/start_application.tsx';

// In a microtask, because opening a first WebSocket while a file of 0.5 MB still runs takes Chromium at least 100 ms.
// After the file has run, it takes a few.
queueMicrotask(() => void startApplication(document.getElementById('app')!));
