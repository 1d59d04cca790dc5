/** Longest wait for a frame: a hidden page draws none, and what waits must still go on. */
const NO_FRAME_MS = 200;

/** Runs once after the next drawn frame, in the order of asking. Returns the function that cancels. */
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
  let timer = setTimeout(run, NO_FRAME_MS);
  const frame = requestAnimationFrame(() => {
    clearTimeout(timer);
    timer = setTimeout(run); // the frame itself is drawn between these two
  });
  return cancel;
}
