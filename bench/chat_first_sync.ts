import { join } from 'node:path';
import { CHAT_FILE } from '#data/chat/chat_file.ts';
import { waitUntilStored } from './chat_scrolling.ts';
import { Workbench } from './workbench.ts';

const FEW = 50;
const MANY = 500;

/**
 * Opens the application on new phones of a person with few and with many conversations. Returns the milliseconds
 * of the main thread that each further conversation costs. Counts processor time, which other programs do not
 * affect.
 */
export async function firstSyncCost(): Promise<number> {
  const bench = await Workbench.open();
  try {
    const few = await busySeconds(bench, FEW);
    const many = await busySeconds(bench, MANY);
    console.log(
      `first sync: ${FEW} conversations ${few.toFixed(1)} s, ${MANY} ${many.toFixed(1)} s of the page`,
    );
    return (1000 * (many - few)) / (MANY - FEW);
  } finally {
    await bench.close();
  }
}

/** The work of the page's main thread from its start until all conversations are stored. */
async function busySeconds(bench: Workbench, conversations: number): Promise<number> {
  const { people, chats, accounts } = bench.sandbox.world;
  const me = accounts.all[0]!.person;
  while (chats.conversationsOf(me).length < conversations) {
    chats.send(people.add(`新朋友${people.all.length}`), me, '你好，很高兴认识你');
  }
  const messages = chats.conversationsOf(me).reduce((sum, one) => sum + one.messages.length, 0);
  const { page, session } = await bench.takePhone();
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const dataDir = bench.makeDataDir();
  await page.goto(await bench.serveSignedIn(dataDir));
  await waitUntilStored(join(dataDir, 'databases', CHAT_FILE), page, messages);
  const { metrics } = await session.send('Performance.getMetrics');
  await page.close();
  return metrics.find(({ name }) => name === 'TaskDuration')!.value;
}
