interface Releasable {
  release(): unknown;
}

const things: Releasable[] = [];

/** Releases a resource at the end of the test, newest first, before the check for open scopes. */
export function releaseAfterTest<T extends Releasable>(thing: T): T {
  things.push(thing);
  return thing;
}

export async function releaseThings(): Promise<void> {
  for (const thing of things.splice(0).reverse()) await thing.release();
}
