/*
 * Exercises a whole world through its public parts: accounts, chats, rooms and the life that moves
 * people about. Each test builds its own world, so nothing carries over between them. Time is
 * faked, which lets minutes or hours pass at once and makes leftover timers countable.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startLife } from './life.ts';
import { World } from './world.ts';

/**
 * The address is just a base for media; no test here loads anything from it.
 */
const newWorld = () => new World('http://media');

// Must run before a test builds its world, so that clocks and timers started there are the fake
// ones.
beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test('is the same at the start of every run', () => {
  // Followers are reduced to ids, which keeps the comparison and its failure output small.
  const seen = (world: World) => ({
    people: world.people.all,
    followers: world.people.all.map((person) => world.people.followersOf(person).map(({ id }) => id)),
    posts: world.posts.all,
    rooms: world.rooms.all,
  });
  // The fake clock stands still between the two worlds, so a difference can't come from the time.
  expect(seen(newWorld())).toEqual(seen(newWorld()));
});

test('a code works once, also to create an account', () => {
  const { accounts, people } = newWorld();
  const [known] = accounts.all;
  // The ticket and the phone number lead to the same code: taking it by phone below also makes the
  // ticket `spent`.
  const ticket = accounts.sendCode(known!.phone);
  expect(accounts.checkCode(ticket, '000000')).toBe('wrong');
  // A wrong guess yields no account but leaves the code usable, as the next line shows.
  expect(accounts.takeCode(known!.phone, '000000')).toBeUndefined();
  expect(accounts.takeCode(known!.phone, '246810')).toEqual({ account: known, joined: false });
  expect(accounts.checkCode(ticket, '246810')).toBe('spent');
  expect(accounts.takeCode(known!.phone, '246810')).toBeUndefined();

  accounts.sendCode('13900000000');
  const newcomer = accounts.takeCode('13900000000', '246810');
  expect(newcomer?.joined).toBe(true);
  expect(people.find(newcomer!.account.person.id)).toBe(newcomer!.account.person);
  const emptyDigest = 'e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855';
  expect(
    accounts.findByPassword('13900000000', emptyDigest),
    'no password, no sign-in by one',
  ).toBeUndefined();
});

test('newcomers keep their ids in the next run, and nobody else gets them', () => {
  // Every call starts a new world, which stands for another run.
  const idsOf = (phones: string[]) => {
    const { accounts } = newWorld();
    return phones.map((phone) => {
      accounts.sendCode(phone);
      const { id, aliasId } = accounts.takeCode(phone, '246810')!.account.person;
      return [id, aliasId];
    });
  };
  const [first, second] = idsOf(['13900000000', '13900000007']);
  // The phones come in reverse order, so ids handed out by a counter would fail here.
  expect(idsOf(['13900000007', '13900000000'])).toEqual([second, first]);
  expect(new Set([...first!, ...second!]).size).toBe(4);
});

test('a code expires with time and after wrong guesses', () => {
  const { accounts } = newWorld();
  const guessed = accounts.sendCode('13900000000');
  // Five wrong guesses use the code up; the sixth is answered with `spent`.
  const guesses = Array.from({ length: 6 }, () => accounts.checkCode(guessed, '1234'));
  expect(guesses).toEqual([...Array(5).fill('wrong'), 'spent']);
  const late = accounts.sendCode('13900000000');
  // `guessed` was already used up by guesses, so only `late` shows that six minutes are too long.
  vi.advanceTimersByTime(6 * 60_000);
  expect([accounts.checkCode(guessed, '246810'), accounts.checkCode(late, '246810')]).toEqual([
    'spent',
    'spent',
  ]);
});

test('each copy of a conversation has its own unread count and can be deleted alone', () => {
  const { chats, people } = newWorld();
  const [one, other] = [people.add('甲'), people.add('乙')];
  const first = chats.send(one, other, '在吗');
  chats.send(one, other, '在吗？');
  chats.send(other, one, '在');
  // Counts what `of` sent and `by` has not read, so it opens the copy that belongs to `by`.
  const unread = (of: typeof one, by: typeof one) => chats.unreadCount(chats.conversation(by, of));
  expect([unread(one, other), unread(other, one)]).toEqual([2, 1]);
  // Reads up to the first of two messages, leaving one unread.
  chats.markRead(other, one, first.id);
  expect(unread(one, other)).toBe(1);
  // Removes only the copy of `one`; the other copy keeps all three messages.
  chats.forget(one, other);
  expect(chats.conversationsOf(one)).toEqual([]);
  expect(chats.conversationsOf(other).map(({ messages }) => messages.length)).toEqual([3]);
});

test('a gift is given only if the coins suffice', () => {
  const { rooms, people } = newWorld();
  const [room, gift, person] = [rooms.all[0]!, rooms.gifts[5]!, people.add('甲')];
  const given: string[] = [];
  rooms.happened.listen((event) => event.kind === 'gift' && given.push(event.gift.name));
  // Enough for two gifts with one coin left, so three must be refused without taking any coins.
  person.coins = gift.price * 2 + 1;
  expect(rooms.give(room, person, gift, 3)).toBe(false);
  expect(rooms.give(room, person, gift, 2)).toBe(true);
  // One name in `given` shows that two gifts given together make one event and the refused attempt
  // made none.
  expect([person.coins, given]).toEqual([1, [gift.name]]);
});

test('a free gift brings nobody into the ranking of a room', () => {
  const { rooms, people } = newWorld();
  const [room, person] = [rooms.all[0]!, people.add('甲')];
  // `Math.min` turns every price from 1 up into 1, so this finds the first free gift and the first
  // paid one.
  const [free, paid] = [0, 1].map((price) => rooms.gifts.find((gift) => Math.min(gift.price, 1) === price)!);
  const isRanked = () => room.givers.ranked().some((giver) => giver.person === person);
  rooms.give(room, person, free!);
  expect(isRanked()).toBe(false);
  person.coins = paid!.price;
  rooms.give(room, person, paid!);
  expect(isRanked()).toBe(true);
});

test('people act by themselves unless they are signed in', () => {
  const world = newWorld();
  const me = world.people.all[0]!;
  const seen = new Set<string>();
  world.rooms.happened.listen((event) => {
    seen.add(event.kind);
    // Events without a person give `false` here and pass.
    expect('person' in event && event.person).not.toBe(me);
  });
  // The callback tells which people are signed in and must be left alone.
  const life = startLife(world, (person) => person === me);
  const friend = world.people.all[11]!;
  world.chats.send(me, friend, '在吗');
  vi.advanceTimersByTime(10 * 60_000);
  life.release();
  expect([...seen].sort()).toEqual(['arrived', 'gift', 'left', 'said']);
  // The last message coming from the friend proves that the message to them was answered.
  expect(world.chats.conversation(me, friend).messages.at(-1)).toMatchObject({ from: friend, to: me });
  // `release` has to cancel every timer, including those for answers still pending.
  expect(vi.getTimerCount()).toBe(0);
});

test('people come and go for hours, and the rooms neither fill up nor empty', () => {
  const world = newWorld();
  const { people, rooms } = world;
  const guest = people.all[20]!;
  const visited = () => rooms.all.filter(({ audience }) => audience.has(guest));
  const before = visited();
  const life = startLife(world, (person) => person === guest);
  // Checking after each hour also catches a room that is empty for a while and fills again later.
  for (let hour = 0; hour < 5; hour++) {
    vi.advanceTimersByTime(3_600_000);
    const sizes = rooms.all.map(({ audience }) => audience.size);
    expect(Math.min(...sizes)).toBeGreaterThan(0);
    // Single rooms may exceed 20 people, but fewer than half of them at once: with 14 rooms, at
    // most six.
    expect(sizes.filter((size) => size > 20).length).toBeLessThan(sizes.length / 2);
  }
  life.release();
  expect(visited(), 'a signed-in person stays where they are').toEqual(before);
});
