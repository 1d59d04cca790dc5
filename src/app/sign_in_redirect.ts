import type { AppSessionNotifier } from '#account/session/app_session.ts';
import { RouteName } from '#data/route_name.ts';

/**
 * While nobody is signed in, allows only the sign-in and web pages such as the terms. Newcomers see a welcome
 * page before the home page.
 */
export function signInRedirect(
  session: Pick<AppSessionNotifier, 'userId' | 'isNewcomer'>,
): (wanted: RouteName) => RouteName {
  const openToAll: readonly RouteName[] = [RouteName.signIn, RouteName.otherSignIn, RouteName.webPage];
  return (wanted) => {
    if (session.userId === null) return openToAll.includes(wanted) ? wanted : RouteName.signIn;
    return wanted === RouteName.home && session.isNewcomer ? RouteName.followStart : wanted;
  };
}
