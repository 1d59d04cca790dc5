/*
 * Checks the name editor against a fake gateway and a small account object, above all when answers
 * are late, refused or lost. Each test gets a new editor, gateway and account record; the tests
 * then type by setting `editor.name` and compare the record with the requests that were sent.
 * `refreshCurrentUser` plays the service's view of the account: it changes nothing unless a test
 * queues a failure or a new name for it. The order in which answers and such one-time results are
 * queued therefore decides what a test proves.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { ownedItemRequests } from '#account/wire.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { ownedItemWire } from '#data/gifts/wire.ts';
import { type AccountRecord, readAccountUserFromMap } from '#data/people/account_record.ts';
import { profileWire } from '#data/people/wire.ts';
import { FakeGateway, lostAnswer, refusal, unreachable } from '#testing/fake_gateway.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { NameEditor } from './name_editor.ts';
import { nameWire as wire } from './wire.ts';

const card = {
  [ownedItemWire.id]: 5,
  [ownedItemWire.name]: '改名卡',
  [ownedItemWire.imageUrl]: '',
  [ownedItemWire.kind]: 5,
  [ownedItemWire.count]: 2,
};
let gateway: FakeGateway;
let record: ValueHolder<AccountRecord | null>;
let editor: NameEditor;
/**
 * Lives as long as the file, unlike the objects made in `beforeEach`, so its calls must be cleared
 * before a test counts them.
 */
const refreshCurrentUser = vi.fn(async () => {});

beforeEach(() => {
  gateway = new FakeGateway({ [wire.cardPath]: { [wire.card]: card }, [wire.changePath]: null });
  record = new ValueHolder<AccountRecord | null>(
    readAccountUserFromMap({ [profileWire.userId]: '1', [profileWire.displayName]: '林晚晴' }),
  );
  // Has just the members that the editor picks from the account store. `change` writes into
  // `record`, where the tests can see the result.
  const account = {
    accountRecord: record,
    userId: '1',
    change: (changes: Partial<AccountRecord>) =>
      record.update((account) => account && { ...account, ...changes }),
    refreshCurrentUser,
    refreshIfStale: async () => {},
  };
  const nobody = { session: new ValueHolder(null), userId: null };
  const wallet = releaseAfterTest(new WalletStore(nobody, gateway, new RecordedTelemetry()));
  editor = releaseAfterTest(new NameEditor(gateway, account, wallet));
});

// The present name is no change, nor is it with spaces around it, because the text is trimmed
// before it is compared. The empty name and the one of eleven characters are invalid, and so not
// savable though they differ.
test.each([
  ['林晚晴', false],
  [' 林晚晴 ', false],
  ['', false],
  ['一二三四五六七八九十甲', false],
  ['晚晴', true],
])('%j is a valid new name: %s', (name, changed) => {
  editor.name.value = name;
  expect(editor.changed.value).toBe(changed);
});

test('an untouched field shows a name set elsewhere, and does not undo it', () => {
  const setElsewhere = (displayName: string) =>
    record.update((account) => account && { ...account, displayName });
  setElsewhere('小晴');
  expect([editor.name.value, editor.changed.value]).toEqual(['小晴', false]);
  // From here the field differs from the last name it took over, so the next name set elsewhere
  // changes the record but not the field.
  editor.name.value = '晚';
  setElsewhere('阿晴');
  expect([editor.name.value, editor.changed.value]).toEqual(['晚', true]);
});

test('a free change applies the new name at once; an invalid one is not sent', async () => {
  // Fails before anything is sent: the only request found at the end is that of the second name,
  // with its leading space removed.
  editor.name.value = ' ';
  await expect(editor.changeNameFree()).rejects.toThrow('还没有写昵称');
  editor.name.value = ' 晚晴';
  expect(await editor.changeNameFree()).toBe(true);
  expect([record.value?.displayName, editor.changed.value]).toEqual(['晚晴', false]);
  expect(gateway.paramsOf(wire.changePath)).toEqual([{ [wire.nameKind]: 0, [wire.name]: '晚晴' }]);
});

// The changes are functions because `editor` does not exist until `beforeEach` has run.
test.each([
  ['free', wire.changePath, () => editor.changeNameFree()],
  ['paid', ownedItemRequests.usePath, () => editor.changeNamePaid(editor.card.value!)],
])(
  'a late answer to a %s change that the person has left does not replace a newer name',
  async (_, path, change) => {
    // The paid case needs a loaded card; the free case ignores it.
    await editor.reloadHeldOffer();
    const late = gateway.answer(path, null).hold(path);
    editor.name.value = '晚晴';
    const changing = change();
    // The request must be on its way before the editor is released, or the test would not have a
    // late answer.
    await expect.poll(() => gateway.callsOf(path)).toHaveLength(1);
    editor.release();
    record.update((account) => account && { ...account, displayName: '小晴' });
    refreshCurrentUser.mockClear();
    late.release();
    await changing;
    expect(record.value?.displayName).toBe('小晴');
    // After its release the editor asks for the record anew instead of writing '晚晴' into it, which
    // would replace '小晴'.
    expect(refreshCurrentUser).toHaveBeenCalledOnce();
  },
);

test('a free change whose answer was lost is detected', async () => {
  // The editor looks up the outcome by itself after a lost answer. Here that lookup finds the new
  // name.
  refreshCurrentUser.mockImplementationOnce(async () => {
    record.update((account) => account && { ...account, displayName: '晚晴' });
  });
  gateway.answer(wire.changePath, unreachable());
  editor.name.value = '晚晴';
  await expect(editor.changeNameFree()).rejects.toThrow();
  expect(editor.changed.value).toBe(false);
});

test('a name that the person has left while it was saved does not reach the service after the next one', async () => {
  const late = gateway.hold(wire.changePath);
  // Starts both changes without waiting for the first.
  const changes = ['晚晴', '小晴'].map((name) => {
    editor.name.value = name;
    return editor.changeNameFree();
  });
  // Only '晚晴' is out while its answer is held; '小晴' waits its turn. Sent side by side, the two
  // could arrive in the wrong order and leave the older name.
  await expect.poll(() => gateway.callsOf(wire.changePath)).toHaveLength(1);
  late.release();
  await Promise.all(changes);
  expect(gateway.paramsOf(wire.changePath).map((params) => params[wire.name])).toEqual(['晚晴', '小晴']);
});

test('a change whose answer was lost can be taken back before it is known', async () => {
  const before = record.value!.displayName!;
  gateway.answer(wire.changePath, lostAnswer());
  // With the lookup failing as well, the editor stays unsure, and that is why even the old name
  // counts as a change below.
  refreshCurrentUser.mockRejectedValueOnce(new Error('no network'));
  editor.name.value = '晚睛';
  await expect(editor.changeNameFree()).rejects.toThrow();
  editor.name.value = before;
  expect(editor.changed.value).toBe(true);
  // The second try looks up the outcome first. It finds '晚睛', which differs from the old name in
  // the field, so the old name is sent.
  refreshCurrentUser.mockImplementationOnce(async () => {
    record.update((account) => account && { ...account, displayName: '晚睛' });
  });
  gateway.answer(wire.changePath, null);
  expect(await editor.changeNameFree()).toBe(true);
  expect(gateway.paramsOf(wire.changePath).map((params) => params[wire.name])).toEqual(['晚睛', before]);
});

test('when the connection fails after the free change, a second try asks for no card', async () => {
  gateway.answer(wire.changePath, lostAnswer());
  refreshCurrentUser.mockRejectedValueOnce(new Error('no network'));
  editor.name.value = '晚晴';
  await expect(editor.changeNameFree()).rejects.toThrow();
  gateway.answer(wire.changePath, refusal(19419, '免费次数用完了'));
  // The second try finds '晚晴' in the record before it sends anything and returns true, so the
  // refusal queued above is not reached.
  refreshCurrentUser.mockImplementationOnce(async () => {
    record.update((account) => account && { ...account, displayName: '晚晴' });
  });
  expect([await editor.changeNameFree(), editor.notice.value]).toEqual([true, null]);
});

test('when the connection fails after a card was used, a second try uses no other card', async () => {
  // The two results are queued when the card request arrives, so that no earlier refresh can use
  // them up. The first lookup fails, and the second shows that the card has already done its work.
  gateway.answer(ownedItemRequests.usePath, () => {
    refreshCurrentUser.mockRejectedValueOnce(new Error('no network'));
    refreshCurrentUser.mockImplementationOnce(async () => {
      record.update((account) => account && { ...account, displayName: '晚晴' });
    });
    return lostAnswer();
  });
  editor.name.value = '晚晴';
  await editor.reloadHeldOffer();
  await expect(editor.changeNamePaid(editor.card.value!)).rejects.toThrow();
  await editor.changeNamePaid(editor.card.value!);
  expect([editor.changed.value, gateway.callsOf(ownedItemRequests.usePath).length]).toEqual([false, 1]);
});

test('a change that costs a card uses one', async () => {
  // This first load fails and leaves the card unknown. `changeNameFree` must load it again, or
  // there would be no card to pay with below.
  gateway.answer(wire.cardPath, unreachable());
  await editor.reloadHeldOffer();
  gateway
    .answer(wire.cardPath, { [wire.card]: card })
    .answer(wire.changePath, refusal(19419, '免费次数用完了'))
    .answer(ownedItemRequests.usePath, refusal(1, '不行'));
  editor.name.value = '晚晴';
  expect([await editor.changeNameFree(), editor.notice.value]).toEqual([false, '免费次数用完了']);
  await expect(editor.changeNamePaid(editor.card.value!)).rejects.toThrow('不行');
  // A refused payment leaves the name as it was.
  expect(record.value?.displayName).toBe('林晚晴');
  gateway.answer(ownedItemRequests.usePath, null);
  await editor.changeNamePaid(editor.card.value!);
  expect(record.value?.displayName).toBe('晚晴');
  // One card of the two held is used.
  expect(gateway.paramsOf(ownedItemRequests.usePath)[0]).toMatchObject({
    [ownedItemRequests.itemId]: 5,
    [ownedItemRequests.count]: 1,
    [ownedItemRequests.receiverId]: '1',
    [ownedItemRequests.text]: '晚晴',
  });
});
