interface Releasable {
  release(): unknown;
}

const things: Releasable[] = [];

/** Gives a thing back at the end of the test, the newest first, before open scopes are looked for. */
export function releaseAfterTest<T extends Releasable>(thing: T): T {
  things.push(thing);
  return thing;
}

export async function releaseThings(): Promise<void> {
  for (const thing of things.splice(0).reverse()) await thing.release();
}
