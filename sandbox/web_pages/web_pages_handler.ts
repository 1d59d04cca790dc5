import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { paymentWire } from '#account/wire.ts';
import { decodeJsonMap, type JsonMap } from '#core/json.ts';
import { helpWire } from '#screens/web/wire.ts';
import { bridge } from '#shared/web_page/wire.ts';
import { filesFolder } from '../files_folder.ts';
import { type HttpHandler, readBody, sendJson, sendText } from '../http_server.ts';
import type { Sandbox } from '../sandbox.ts';
import type { Person } from '../world/people.ts';

const TYPES: Record<string, string> = {
  html: 'text/html; charset=utf-8',
  css: 'text/css; charset=utf-8',
  js: 'text/javascript; charset=utf-8',
};

/**
 * Serves the service's own web pages, which the application embeds. The page `files/NAME.html` has the address
 * `/web/NAME`.
 */
export function webPagesHandler(sandbox: Sandbox): HttpHandler {
  const folder = filesFolder('web_pages/files');
  const questions = questionsOf(sandbox);
  return async (request, response, path) => {
    const [, question = ''] = /^api\/(\w+)$/.exec(path) ?? [];
    if (Object.hasOwn(questions, question)) {
      const about = decodeJsonMap(String(await readBody(request)));
      const person = sandbox.sessions.personOf(request.headers.authorization ?? '');
      const answer = questions[question]!(about, person);
      return answer ? sendJson(response, 200, answer) : sendText(response, 401, 'signed out');
    }
    // Gives the pages the application's own message names.
    if (path === 'wire.js') {
      const tables = Object.entries({ bridge, helpWire, paymentWire });
      const script = tables.map(([name, table]) => `export const ${name} = ${JSON.stringify(table)};`);
      response.writeHead(200, { 'content-type': TYPES['js'] }).end(script.join('\n'));
      return;
    }
    const [, name, type = 'html'] = /^(\w+)(?:\.(css|js))?$/.exec(path) ?? [];
    const content = name && (await readFile(join(folder, `${name}.${type}`)).catch(() => undefined));
    if (content) response.writeHead(200, { 'content-type': TYPES[type] }).end(content);
    else sendText(response, 404, 'no such page');
  };
}

/** The pages' requests, by the name after `api/`. Return nothing if the person must sign in first. */
type Questions = Readonly<Record<string, (about: JsonMap, person: Person | undefined) => unknown>>;

function questionsOf({ world, switches }: Sandbox): Questions {
  const shelf = (person: Person) => ({
    coins: person.coins,
    labels: world.labels.all.map((label) => ({
      ...label,
      owned: world.labels.has(person, label),
      worn: world.labels.wornBy(person) === label,
    })),
  });
  return {
    me: (_, person) => person && { name: person.name, level: person.level },
    feedback: ({ userId = '', text, application = '' }) =>
      world.feedback.push({
        userId: String(userId),
        text: String(text),
        application: String(application),
      }),
    labels: (_, person) => person && shelf(person),
    /** Finds an order, or creates one if the page was opened with a person and a price. */
    order(about) {
      const buyer = world.people.find(String(about[paymentWire.userId]));
      const begun = buyer && world.orders.create(buyer, Number(about[paymentWire.price]));
      const id = begun ?? String(about[paymentWire.orderId]);
      const order = world.orders.find(id);
      return order && { [paymentWire.orderId]: id, [paymentWire.price]: order.priceCents };
    },
    pay: (about) => world.orders.pay(String(about[paymentWire.orderId]), switches.presentPrice(1)) && {},
    wear({ id }, person) {
      if (!person) return undefined;
      const label = world.labels.find(Number(id));
      return { done: label !== undefined && world.labels.wear(person, label), ...shelf(person) };
    },
  };
}
