import { type Age, ageOfAnswer, neverYet } from './age.ts';
import { unansweredChanges } from './unanswered_changes.ts';
import { ValueHolder } from './value_holder.ts';

/** Changes data here, ahead of the service's next answer. Must give the same result when it is applied twice. */
export type Edit<T> = (data: T) => T;

/**
 * What a `PagedList` or a `SessionRecord` knows about its last load: whether its data is outdated, and what was
 * changed here while a request was under way.
 */
export class LastLoad<T> {
  private age: Age = neverYet;
  private nextAge: Age = neverYet;
  private readonly mark = new ValueHolder<object | null>(null);
  private markBefore: object | null = null;
  private changes: Promise<unknown> | null = null;
  private edits: Edit<T>[] | null = null;
  private readonly unanswered = new Set<Edit<T>>();

  /** Data that is at least as old as `freshMs` is outdated. */
  constructor(private readonly freshMs = 60 * 60_000) {}

  /** An effect that reads this also runs when the data is marked as outdated. */
  get isStale(): boolean {
    return this.mark.value !== null || this.age() >= this.freshMs;
  }

  /** Something has changed that the last answer, and that of a running request, may not include. */
  markStale(): void {
    this.mark.value = {};
  }

  /** Pass the request that makes the same change at the service, if it has no answer yet. */
  edited(edit: Edit<T>, request?: Promise<unknown>): void {
    this.edits?.push(edit);
    if (!request) return;
    this.unanswered.add(edit);
    const answered = () => void this.unanswered.delete(edit);
    request.then(answered, answered);
  }

  /** Call this before a request. */
  begin(): void {
    this.edits = [...this.unanswered];
    this.nextAge = ageOfAnswer();
    this.markBefore = this.mark.peek();
    this.changes = unansweredChanges();
  }

  /** Applies the changes that the service may not have known to its answer. */
  answered(data: T): T {
    const edits = this.edits ?? [];
    this.edits = null;
    return edits.reduce((edited, edit) => edit(edited), data);
  }

  /** Call this when all data is shown. */
  succeeded(): void {
    this.age = this.nextAge;
    this.mark.value = this.mark.peek() === this.markBefore ? null : {};
    const { age } = this;
    // The answer may not include a change that was on its way, such as one made on a page that the person has left.
    void this.changes?.then(() => {
      if (this.age === age) this.markStale();
    });
  }

  failed(): void {
    this.edits = null;
    this.age = neverYet;
  }
}
