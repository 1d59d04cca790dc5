import type { AppSessionNotifier } from '#account/app_session.ts';
import { RouteName } from '#data/route_name.ts';

/** While nobody is signed in there is only the sign-in, and web pages such as the agreement. */
export function signInRedirect(
  session: Pick<AppSessionNotifier, 'userId'>,
): (wanted: RouteName) => RouteName {
  const openToAll: readonly RouteName[] = [RouteName.signIn, RouteName.otherSignIn, RouteName.webPage];
  return (wanted) => (session.userId !== null || openToAll.includes(wanted) ? wanted : RouteName.signIn);
}
