import '#ui_kit/preact_setup.ts';
import { startApplication } from '#app/start_application.tsx';

void startApplication(document.getElementById('app')!);
