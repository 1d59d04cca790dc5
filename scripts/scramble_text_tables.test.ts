import { build, type Rolldown } from 'vite';
import { expect, test } from 'vitest';
import { scrambleTextTables } from './scramble_text_tables.ts';

/** Builds one module of the page and returns the shipped code. */
async function shipped(source: string): Promise<string> {
  const entry = `${process.cwd()}/src/core/made_for_this_test.ts`;
  const output = await build({
    configFile: false,
    logLevel: 'silent',
    plugins: [
      {
        name: 'source',
        resolveId: (id) => (id === entry ? id : null),
        load: (id) => (id === entry ? source : null),
      },
      scrambleTextTables(),
    ],
    build: { write: false, lib: { entry, formats: ['es'] } },
  });
  return (output as Rolldown.RolldownOutput[])[0]!.output[0].code;
}

test('ships no readable text of a table, and each text reads as before', async () => {
  const code = await shipped(`
    import { fillText, textTable } from '#core/text_table.ts';
    export const texts = textTable({
      send: '发送给{name}',
      'sign-in': "欢迎来到" + '廊灯',
      path: \`/v1/messages\`,
      key: 'sender_id',
    });
    export const label: string = fillText(texts.send, { name: '小雨' });
  `);
  for (const text of ['发送', '欢迎', '廊灯', 'messages', 'sender_id']) expect(code).not.toContain(text);
  const { texts, label } = await import(`data:text/javascript,${encodeURIComponent(code)}`);
  expect({ ...texts }).toEqual({
    send: '发送给{name}',
    'sign-in': '欢迎来到廊灯',
    path: '/v1/messages',
    key: 'sender_id',
  });
  expect(label).toBe('发送给小雨');
});

const start = `import { textTable } from '#core/text_table.ts';\n`;

test.each([
  ['a table made elsewhere', `${start}const t = { send: '发送' };\nexport const a = textTable(t);`, 3],
  ['a text made elsewhere', `${start}const t = '发送';\nexport const a = textTable({ send: t });`, 3],
  ['a text with a value in it', `${start}export const a = textTable({ send: \`发\${1}送\` });`, 2],
  [
    'entries of another table',
    `${start}const t = { send: '发送' };\nexport const a = textTable({ ...t });`,
    3,
  ],
  ['a computed name', `${start}export const a = textTable({ ['send']: '发送' });`, 2],
  [
    'another name for textTable',
    `import { textTable as t } from '#core/text_table.ts';\nexport const a = t({});`,
    1,
  ],
  ['textTable passed on', `${start}export const make = textTable;`, 2],
])('refuses %s and names the line', async (_, source, line) => {
  await expect(shipped(source)).rejects.toThrow(new RegExp(`made_for_this_test\\.ts:${line}:`));
});
