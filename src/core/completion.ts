/** A promise that is resolved or rejected from outside, once. */
export class Completion<T = void> {
  resolve!: (value: T) => void;
  reject!: (reason: unknown) => void;

  readonly promise = new Promise<T>((resolve, reject) => {
    this.resolve = resolve;
    this.reject = reject;
  });
}
