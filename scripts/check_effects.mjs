/**
 * Part of `npm run check`: refuses an effect that throws away a function which it was given. Such a function is a
 * clean-up: without it a listener stays, or a player remains silent. Also refuses a `useMemo` or `useCallback` whose list
 * leaves out a text, a number or a truth value that it uses: it would keep the old one.
 */
import { relative } from 'node:path';
import {
  isAssignmentOperatorToken,
  isExpressionStatement,
  isFunctionLike,
  isIdentifier,
  isVoidExpression,
} from 'typescript/ast';
import { API, isUnionType, TypeFlags } from 'typescript/sync';

const api = new API();
const [{ program, checker }] = api.createSnapshot({ openProjects: ['tsconfig.json'] }).getProjects();

const isFunction = (type) =>
  isUnionType(type) ? type.getTypes().some(isFunction) : type.getCallSignatures().length > 0;

const PLAIN = TypeFlags.StringLike | TypeFlags.NumberLike | TypeFlags.BooleanLike | TypeFlags.Nullable;
const isPlain = (type) => (isUnionType(type) ? type.getTypes().every(isPlain) : (type.flags & PLAIN) > 0);

/** The values in effects that nobody uses. What a scope returns it also keeps. */
function unusedValues(node, inEffect = false) {
  const { parent, expression, operatorToken } = node;
  const unused = parent && (isExpressionStatement(parent) || isVoidExpression(parent));
  const kept = isAssignmentOperatorToken(operatorToken ?? node) || /^scope\./.test(expression?.getText());
  const values = inEffect && unused && !kept ? [node] : [];
  const isEffect = /^use(Layout)?Effect$/.test(expression?.getText());
  node.forEachChild((child) => void values.push(...unusedValues(child, inEffect || isEffect)));
  return values;
}

const within = (node, around) => node?.pos >= around.pos && node.end <= around.end;

function namesIn(node) {
  const names = isIdentifier(node) && node.parent.name !== node ? [node] : [];
  node.forEachChild((child) => void names.push(...namesIn(child)));
  return names;
}

/** The names in memos that stand for a value of the view around them and are missing from the list. */
function unlistedNames(node, view) {
  const around = isFunctionLike(node) ? node : view;
  const [work, list] = /^use(Memo|Callback)$/.test(node.expression?.getText()) ? node.arguments : [];
  const listed = list?.elements?.length > 0 ? namesIn(list).map(({ text }) => text) : null;
  const names = listed ? namesIn(work).filter(({ text }) => !listed.includes(text)) : [];
  const symbols = checker.getSymbolAtLocation(names);
  const unlisted = names.filter((_, at) => {
    const declared = symbols[at]?.valueDeclaration?.resolve();
    return declared && within(declared, view) && !within(declared, work);
  });
  node.forEachChild((child) => void unlisted.push(...unlistedNames(child, around)));
  return unlisted;
}

function report(name, file, node, fault) {
  const line = file.text.slice(0, node.getStart()).split('\n').length;
  console.error(`${relative('.', name)}:${line}: ${fault}`);
  process.exitCode = 1;
}

for (const name of program.getRootFileNames().filter((name) => name.includes('/src/'))) {
  const file = program.getSourceFile(name);
  const values = file.text.includes('Effect(') ? unusedValues(file) : [];
  const types = checker.getTypeAtLocation(values);
  for (const value of values.filter((_, at) => isFunction(types[at]))) {
    report(name, file, value, 'the effect throws away the function that it gets here');
  }
  const names = /use(Memo|Callback)\(/.test(file.text) ? unlistedNames(file, file) : [];
  const kinds = checker.getTypeAtLocation(names);
  for (const missing of names.filter((_, at) => isPlain(kinds[at]))) {
    report(name, file, missing, `${missing.text} is missing from the list of what this depends on`);
  }
}
api.close();
