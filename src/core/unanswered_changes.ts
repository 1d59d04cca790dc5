/** What this window has asked the service to change, until each has an answer. They never reject. */
const unanswered = new Set<Promise<void>>();

export function noteChange(request: Promise<unknown>): void {
  const answered = request.then(
    () => {},
    () => {},
  );
  unanswered.add(answered);
  void answered.then(() => unanswered.delete(answered));
}

/** Resolves once all present changes have an answer. Null when there are none. */
export const unansweredChanges = (): Promise<unknown> | null =>
  unanswered.size > 0 ? Promise.all(unanswered) : null;
