/*
 * Handles codes, passwords, the restoring of an account and the end of a session. A code or a
 * password leads to an account, and both ways then go through `signIn`, which opens the session.
 * An account marked as closing is refused there, but the refusal carries the open session, so the
 * client can still go on and have the account restored.
 */
import { sessionRequests as wire } from '#account/session/sign_in_wire.ts';
import type { AnswersOf } from '../gateway/answers.ts';
import { refuse } from '../gateway/refusal.ts';
import type { Account } from '../world/accounts.ts';

const ACCOUNT_CLOSING = 19377;

const spentCode = () => refuse(20102, '验证码已失效，请重新获取');

/** Phone numbers are sent as `86-13800000001`. */
const withoutCountry = (phone: string) => phone.replace(/^86-/, '');

export const signInAnswers: AnswersOf = ({ world: { accounts, people }, sessions }) => {
  function signIn(account: Account, joined = false) {
    const session = {
      [wire.userId]: account.person.id,
      [wire.token]: sessions.open(account.person),
      [wire.newAccount]: joined,
    };
    if (!account.closing) return session;
    throw refuse(ACCOUNT_CLOSING, '这个账号正在注销。继续登录，注销就会取消。', session);
  }

  return {
    [wire.sendCodePath]({ params }) {
      const phone = withoutCountry(params.text(wire.phone));
      // 86-13800000001 is tested as 13800000001 and passes. A number with another prefix keeps it
      // and is refused.
      if (!/^1\d{10}$/.test(phone)) throw refuse(20100, '这个手机号收不到验证码');
      return { [wire.ticket]: accounts.sendCode(phone) };
    },

    [wire.checkCodePath]({ params }) {
      const outcome = accounts.checkCode(params.int(wire.ticket), params.text(wire.code));
      if (outcome === 'wrong') throw refuse(20101, '验证码不对，再看一眼短信');
      if (outcome === 'spent') throw spentCode();
    },

    [wire.codePath]({ params }) {
      // A failed take gets the same refusal as a spent code in the check above. `joined` tells the
      // client that the account is new.
      const taken = accounts.takeCode(withoutCountry(params.text(wire.account)), params.text(wire.code));
      if (!taken) throw spentCode();
      return signIn(taken.account, taken.joined);
    },

    [wire.passwordPath]({ params }) {
      const account = accounts.findByPassword(
        withoutCountry(params.text(wire.account)),
        params.text(wire.digest),
      );
      if (!account) throw refuse(20103, '账号或密码不对');
      return signIn(account);
    },

    /** Cancels the closing of the account. */
    [wire.restorePath]({ params }) {
      const person = people.find(params.text(wire.userId));
      const account = person && accounts.of(person);
      if (!account) throw refuse(20104, '这个账号已经注销');
      account.closing = false;
    },

    [wire.endPath]({ token }) {
      sessions.close(token);
    },
  };
};
