/** The longest wait for a frame. A hidden page draws none, but waiting actions must still run. */
const FRAME_TIMEOUT_MS = 200;

/** Runs an action once, after the next frame is drawn. Returns a function that cancels it. */
export function afterFrame(action: () => void): () => void {
  let done = false;
  const run = () => {
    if (done) return;
    cancel();
    action();
  };
  const cancel = () => {
    done = true;
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
  let timer = setTimeout(run, FRAME_TIMEOUT_MS);
  const frame = requestAnimationFrame(() => {
    clearTimeout(timer);
    timer = setTimeout(run); // the frame is drawn between the callback and this timer
  });
  return cancel;
}
