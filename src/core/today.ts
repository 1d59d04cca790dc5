import { type ReadonlySignal, signal } from '@preact/signals-core';

const CHECK_MS = 30_000;
let timer: ReturnType<typeof setInterval>;

const dateNow = () => new Date().toDateString();

/** Today's date, for what shows relative times: after midnight, "10:30" must become "昨天". */
export const today: ReadonlySignal<string> = signal(dateNow(), {
  watched() {
    // A timer for midnight would be late after the device has slept.
    timer = setInterval(() => {
      this.value = dateNow();
    }, CHECK_MS);
  },
  unwatched: () => clearInterval(timer),
});
