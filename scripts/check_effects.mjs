/**
 * Part of `npm run check`: refuses an effect that throws away a function which it was given. Such a function is a
 * clean-up: without it a listener stays, or a player remains silent.
 */
import { relative } from 'node:path';
import { isAssignmentOperatorToken, isExpressionStatement, isVoidExpression } from 'typescript/ast';
import { API, isUnionType } from 'typescript/sync';

const api = new API();
const [{ program, checker }] = api.createSnapshot({ openProjects: ['tsconfig.json'] }).getProjects();

const isFunction = (type) =>
  isUnionType(type) ? type.getTypes().some(isFunction) : type.getCallSignatures().length > 0;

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

for (const name of program.getRootFileNames().filter((name) => name.includes('/src/'))) {
  const file = program.getSourceFile(name);
  const values = file.text.includes('Effect(') ? unusedValues(file) : [];
  const types = checker.getTypeAtLocation(values);
  for (const value of values.filter((_, at) => isFunction(types[at]))) {
    const line = file.text.slice(0, value.getStart()).split('\n').length;
    console.error(`${relative('.', name)}:${line}: the effect throws away the function that it gets here`);
    process.exitCode = 1;
  }
}
api.close();
