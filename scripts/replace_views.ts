import { hash } from 'node:crypto';
import { fileURLToPath } from 'node:url';
import { type ESTree, normalizePath, type Plugin, parseSync, Visitor } from 'vite';

const LATEST_VIEW = normalizePath(fileURLToPath(new URL('latest_view.ts', import.meta.url)));

const makesState = /\bnew\b|createContext/;

/**
 * During development, replaces changed views in the open page, which keeps its place and its state. Every other change
 * of a source reloads the page, because holders are found by class, and a class that is loaded again is another one.
 */
export function replaceViews(): Plugin {
  return {
    name: 'replace-views',
    apply: 'serve',
    enforce: 'pre', // runs on the original source
    transform: {
      filter: { id: /\/src\/.*\.tsx$/ },
      handler(code, id) {
        const found = findViews(code);
        if (!found) return;
        const lines = [
          `import { latestView } from ${JSON.stringify(LATEST_VIEW)};`,
          'import.meta.hot.accept();',
          ...found.views.map(
            (view) =>
              `${view} = latestView(${JSON.stringify(`${view} ${id}`)}, ${view}, '${found.stateCode}');`,
          ),
        ];
        return { code: lines.join(' ') + code, map: null }; // every line keeps its number
      },
    },
    async hotUpdate({ type, file, modules, timestamp, read }) {
      const { hot } = this.environment;
      const loaded = modules.filter((module) => module.isSelfAccepting !== undefined);
      const replaceable = type === 'update' && loaded.every((module) => module.isSelfAccepting);
      if (replaceable && (file.endsWith('.css') || findViews(await read()))) {
        const updates = loaded.map(({ type, url }) => ({
          type: type === 'css' ? ('css-update' as const) : ('js-update' as const),
          path: url,
          acceptedPath: url,
          timestamp,
        }));
        hot.send({ type: 'update', updates });
      } else if (loaded.length > 0) hot.send({ type: 'full-reload' });
      // Otherwise, at the next change, Vite also reloads every file that imports this one, classes included.
      return [];
    },
  };
}

/**
 * Finds the views of a file that exports nothing else and keeps no state of its own. `stateCode` changes with the code
 * that the state of the views comes from: their hooks, and everything beside the views.
 */
export function findViews(code: string): { views: string[]; stateCode: string } | undefined {
  const { program } = parseSync('view.tsx', code);
  const views: string[] = [];
  const stateCode: string[] = [];
  const keep = ({ start, end }: ESTree.Span) => stateCode.push(code.slice(start, end));
  for (const statement of program.body) {
    const exported = statement.type === 'ExportNamedDeclaration';
    const part = exported ? statement.declaration : statement;
    switch (part?.type) {
      case 'ImportDeclaration':
      case 'TSInterfaceDeclaration':
      case 'TSTypeAliasDeclaration':
        break;
      case 'FunctionDeclaration':
        if (part.id && /^[A-Z]/.test(part.id.name)) views.push(part.id.name);
        else if (exported) return;
        else keep(part);
        break;
      case 'VariableDeclaration':
        if (exported || part.kind !== 'const' || makesState.test(code.slice(part.start, part.end))) return;
        keep(part);
        break;
      default:
        return;
    }
  }
  new Visitor({
    CallExpression(call) {
      if (call.callee.type === 'Identifier' && /^use[A-Z]/.test(call.callee.name)) keep(call);
    },
  }).visit(program);
  return { views, stateCode: hash('sha1', stateCode.join('\n')) };
}
