import { AppSessionNotifier } from '#account/session/app_session.ts';
import { FileSecrets } from '#host/secrets.ts';
import type { Sandbox } from '#sandbox/sandbox.ts';
import type { Person } from '#sandbox/world/people.ts';

/** Stores a session in the data folder, as for someone who has signed in before. */
export async function keepSession({ sessions }: Sandbox, dataDir: string, person: Person): Promise<void> {
  const secrets = new FileSecrets(dataDir);
  await new AppSessionNotifier(secrets).installSession({ userId: person.id, token: sessions.open(person) });
  await secrets.release();
}
