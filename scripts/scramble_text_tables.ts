import { type ESTree, type Plugin, Visitor } from 'vite';
import { scrambleText } from '../src/core/text_table.ts';

/**
 * Turns the texts of every `textTable({ send: '发送' })` into numbers, so that none can be read in the shipped
 * files. Refuses a table that is not written out in the call, because its texts would be shipped as they are.
 */
export function scrambleTextTables(): Plugin {
  return {
    name: 'scramble-text-tables',
    apply: 'build',
    enforce: 'pre', // runs on the original source, so that errors name the right line
    transform: {
      filter: { id: { include: /\.tsx?$/, exclude: /\/core\/text_table\.ts$/ }, code: 'textTable' },
      handler(code, id) {
        const fail = (message: string, node: ESTree.Span): never => this.error({ message, id }, node.start);
        const edits = findEdits(this.parse(code, { lang: id.endsWith('x') ? 'tsx' : 'ts' }), fail);
        return { code: applyEdits(code, edits), map: null };
      },
    },
  };
}

interface Edit {
  at: ESTree.Span;
  text: string;
}

type Fail = (message: string, node: ESTree.Span) => never;

function findEdits(program: ESTree.Program, fail: Fail): Edit[] {
  const edits: Edit[] = [];
  const understood = new Set<number>();
  new Visitor({
    ImportSpecifier({ imported, local }) {
      if (imported.type !== 'Identifier' || imported.name !== 'textTable' || local.name !== 'textTable')
        return;
      understood.add(imported.start);
      edits.push({ at: { start: imported.start, end: local.end }, text: 'scrambledTable as textTable' });
    },
    CallExpression({ callee, arguments: [table] }) {
      if (callee.type !== 'Identifier' || callee.name !== 'textTable') return;
      understood.add(callee.start);
      if (table?.type !== 'ObjectExpression') {
        return fail('textTable takes its texts written out: textTable({ name: "text" })', table ?? callee);
      }
      for (const entry of table.properties) {
        if (entry.type !== 'Property' || entry.computed || entry.method || entry.kind !== 'init') {
          return fail('a text table holds only entries like "name: \'text\'"', entry);
        }
        const text = fixedText(entry.value);
        if (text === undefined) fail('a text of a text table must be written out in its place', entry.value);
        else edits.push({ at: entry.value, text: JSON.stringify(scrambleText(text)) });
      }
    },
    Identifier(node) {
      if (node.name === 'textTable' && !understood.has(node.start)) {
        fail('textTable can only be imported from core/text_table.ts and called by this name', node);
      }
    },
  }).visit(program);
  return edits;
}

function fixedText(node: ESTree.Node): string | undefined {
  if (node.type === 'Literal' && typeof node.value === 'string') return node.value;
  if (node.type === 'TemplateLiteral' && node.expressions.length === 0) {
    return node.quasis[0]?.value.cooked ?? undefined;
  }
  if (node.type === 'BinaryExpression' && node.operator === '+') {
    const left = fixedText(node.left);
    const right = fixedText(node.right);
    return left === undefined || right === undefined ? undefined : left + right;
  }
  return undefined;
}

function applyEdits(code: string, edits: Edit[]): string {
  let result = '';
  let done = 0;
  for (const { at, text } of edits.sort((a, b) => a.at.start - b.at.start)) {
    result += code.slice(done, at.start) + text;
    done = at.end;
  }
  return result + code.slice(done);
}
