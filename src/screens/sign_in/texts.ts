/*
 * Holds the texts of the sign-in screens in one table.
 */
import { textTable } from '#core/text_table.ts';

/**
 * Names in braces must match the keys passed to fillText, such as account and name in
 * rememberedEntry. The 6 in passwordError repeats MIN_PASSWORD_LENGTH of the password form, so
 * change both together.
 */
export const texts = textTable({
  name: '廊灯',
  motto: '总有一盏灯，为你亮着',
  hint: '新朋友用手机号就能进来',

  passwordTitle: '账号密码登录',
  codeTitle: '验证码登录',
  subtitle: '欢迎回来，灯一直亮着呢',

  phone: '手机号',
  phoneHint: '请输入手机号',
  phoneError: '请输入 11 位手机号',
  code: '验证码',
  codeHint: '请输入验证码',
  codeError: '验证码是 4 到 8 位',
  sendCode: '获取验证码',
  resendIn: '{seconds} 秒后重发',
  noTicket: '请先获取验证码',

  account: '账号',
  accountHint: '手机号或 ID',
  accountError: '请输入手机号或 ID',
  password: '密码',
  passwordHint: '请输入密码',
  passwordError: '密码至少 6 位',
  remembered: '登录过的账号',
  rememberedEntry: '{account}（{name}）',
  forget: '删除 {account}',

  signIn: '登录',
  agreement: '同意用户协议和隐私政策',
  agreementStart: '我已阅读并同意',
  terms: '《用户协议》',
  and: '和',
  privacy: '《隐私政策》',
  decline: '不同意',
  accept: '同意并继续',
  cancel: '先不了',
  restore: '继续登录',
  noNetwork: '网络连接不上，请检查网络后再试',
});
