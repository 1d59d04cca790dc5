import { checkShortText } from '#account/people/check_short_text.ts';
import { refuse, WRONG_CALL } from '../gateway/refusal.ts';
import type { People, Person } from '../world/people.ts';

/** Names reserved for the service. */
const reservedWords = ['官方', '客服', '管理员'];

/** Returns the name, or refuses the call if the person may not take it. */
export function checkedName(name: string, person: Person, people: People): string {
  const problem = checkShortText(name);
  if (problem !== null) throw refuse(WRONG_CALL, problem);
  const reserved = reservedWords.find((word) => name.includes(word));
  if (reserved) throw refuse(19420, `名字里不能有“${reserved}”`);
  if (people.all.some((other) => other !== person && other.name === name))
    throw refuse(19421, '已经有人叫这个名字了');
  return name;
}
