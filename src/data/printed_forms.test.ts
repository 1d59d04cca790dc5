/*
 * Checks both forms that `printedForm` gives: number and index for types in its number table, name
 * and member for others.
 */
import { expect, test } from 'vitest';
import { enumeration } from '#core/enumeration.ts';
import { printedForm } from './printed_forms.ts';
import { RouteName } from './route_name.ts';

test('prints members in the form that other systems expect', () => {
  // Has no number, so the member's name is printed.
  const status = enumeration('ChatMessageStatus', { sending: {}, sent: {} });
  expect([RouteName.otherSignIn, RouteName.webPage, status.sent].map(printedForm)).toEqual([
    'TarvoEnumType22.__tarvoEnum3',
    'TarvoEnumType22.__tarvoEnum39',
    'ChatMessageStatus.sent',
  ]);
  expect(() => status.named('lost')).toThrow('lost');
});
