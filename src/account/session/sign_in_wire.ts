import { textTable } from '#core/text_table.ts';

// Separate from the account's other keys, which the first page does not need.

/** Signing in and out. */
export const sessionRequests = textTable({
  sendCodePath: 'session/send_code',
  checkCodePath: 'session/check_code',
  codePath: 'session/by_code',
  passwordPath: 'session/by_password',
  restorePath: 'session/restore',
  endPath: 'session/end',
  closePath: 'account/close',

  purpose: 'purpose',
  phone: 'phone',
  ticket: 'ticket',
  code: 'code',
  accountKind: 'accountKind',
  phoneAccount: 'phone',
  idAccount: 'id',
  proofKind: 'proofKind',
  codeProof: 'code',
  passwordProof: 'password',
  account: 'account',
  digest: 'digest',

  userId: 'userId',
  token: 'token',
  newAccount: 'newAccount',
});

/** Sign-in methods, for telemetry. */
export const signInMethods = textTable({ code: 'code', password: 'password', notice: 'session_notice' });

/** An account that has been signed in on this device. */
export const rememberedAccountWire = textTable({
  userId: 'userId',
  account: 'account',
  password: 'password',
  avatarUrl: 'avatarUrl',
  displayName: 'displayName',
});
