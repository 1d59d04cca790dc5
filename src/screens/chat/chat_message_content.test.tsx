import { afterEach, expect, test, vi } from 'vitest';
import { HolderScope } from '#core/holder_scope.ts';
import { MessageBodyKind as Kind } from '#data/chat/message_body.ts';
import { contentWire as wire } from '#data/chat/wire.ts';
import { RouteName } from '#data/route_name.ts';
import { videoThumbnails } from '#media/video/video_thumbnail.ts';
import { Platform } from '#platform/platform.ts';
import { LinkOpener } from '#shared/links/open_link.ts';
import { Navigation } from '#shared/navigation/navigation.ts';
import { chatMessage } from '#testing/chat_messages.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { ChatMessageContent } from './chat_message_content.tsx';
import { ImageMessage } from './media_messages.tsx';
import { texts } from './texts.ts';

const navigation = new Navigation({});
const push = vi.spyOn(navigation, 'push').mockResolvedValue(undefined);
const openLink = vi.fn((_link: string) => true);
const holders = new HolderScope()
  .lend(Navigation, navigation)
  .lend(Platform, {} as Platform)
  .lend(LinkOpener, { open: (link: string) => openLink(link) } as unknown as LinkOpener);
const thumbnails = videoThumbnails();

afterEach(() => void push.mockClear());

function show(kind: Kind, content: object | string, mine = false) {
  const text = typeof content === 'string' ? content : JSON.stringify(content);
  const message = chatMessage(1, { kind: kind.code, content: text, senderId: mine ? 'me' : 'peer' });
  return render(
    <HolderProvider scope={holders}>
      <LayerHost layers={navigation.layers}>
        <div style={{ containerType: 'inline-size', display: 'flex' }}>
          <div style={{ width: '100%', display: 'flex' }}>
            <ChatMessageContent message={message} thumbnails={thumbnails} />
          </div>
        </div>
      </LayerHost>
    </HolderProvider>,
  );
}

const picture = 'https://media.invalid/1.webp';

test.each<[string, Kind, object | string, boolean, string]>([
  ['a text', Kind.text, '晚上见', false, '晚上见'],
  ['an empty one', Kind.text, '', false, texts.emptyMessage],
  ['a picture without an address', Kind.picture, '[图片]', false, '[图片]'],
  [
    'a video without a web address',
    Kind.video,
    { [wire.url]: 'file:///1.mp4', [wire.text]: '片段' },
    true,
    '片段',
  ],
  ['an own invitation', Kind.call, { [wire.itemId]: 3 }, true, texts.callSent],
  [
    'a gift, its count written as a text',
    Kind.gift,
    { [wire.name]: '玫瑰', [wire.count]: '5' },
    false,
    '礼物 玫瑰×5',
  ],
  ['a gift without a count', Kind.gift, {}, true, '礼物 ×1'],
  ['coins', Kind.coins, { [wire.count]: 20, [wire.unit]: 1 }, false, `20枚${texts.coinsReceived}`],
  ['coins without a count', Kind.coins, {}, true, `${texts.coinsTitle}${texts.coinsSent}`],
])('describes a message: %s', async (_, kind, content, mine, expected) => {
  expect(show(kind, content, mine).element().textContent).toBe(expected);
});

test.each<[string, Kind, object, [RouteName, object] | null]>([
  ['a call about an item', Kind.call, { [wire.itemId]: 3 }, [RouteName.callRequest, { calleeId: 3 }]],
  ['a call without an item', Kind.call, { [wire.itemId]: 0 }, null],
  ['a room', Kind.room, { [wire.roomId]: 7 }, [RouteName.liveRoom, { roomId: '7' }]],
  ['no room', Kind.room, {}, null],
  ['an activity', Kind.activity, { [wire.title]: '灯会' }, null],
])('a card opens its page, or says that there is none: %s', async (_, kind, content, goal) => {
  const view = show(kind, content);
  await view.getByRole('button').click();
  expect(push.mock.calls).toEqual(goal ? [goal] : []);
  expect(view.getByText(texts.unavailable).elements()).toHaveLength(goal ? 0 : 1);
  navigation.layers.toasts.show('-', 0);
});

test('opens a picture in full size', async () => {
  const view = show(Kind.picture, { [wire.url]: picture });
  await view.getByRole('button', { name: texts.picture }).click();
  await expect.element(view.getByRole('dialog', { name: texts.picture })).toBeVisible();
  await view.getByRole('button', { name: texts.close }).click();
  await expect.poll(() => view.getByRole('dialog').elements()).toHaveLength(0);
});

test('an own picture stays visible when the uploaded one takes its place', async () => {
  const draw = async (color: string) => {
    const canvas = new OffscreenCanvas(40, 40);
    const context = canvas.getContext('2d')!;
    context.fillStyle = color;
    context.fillRect(0, 0, 40, 40);
    return URL.createObjectURL(await canvas.convertToBlob());
  };
  const show = (address: string) =>
    render(
      <LayerHost layers={navigation.layers}>
        <ImageMessage address={address} />
      </LayerHost>,
    );
  const view = show(await draw('red'));
  const frame = () => view.element().querySelector('.remote-image')!;
  await expect.poll(() => frame().className).toContain('ready');
  const uploaded = await draw('blue');
  const looks = new Set<string>();
  const watcher = new MutationObserver(() => {
    if (frame().querySelector('img')?.src === uploaded) looks.add(frame().className);
  });
  watcher.observe(view.element(), { subtree: true, attributes: true, childList: true });
  show(uploaded);
  await expect.poll(() => looks.size).toBeGreaterThan(0);
  await new Promise((done) => setTimeout(done, 100));
  watcher.disconnect();
  expect([...looks]).toEqual(['remote-image ready']);
});

test('makes links in a text tappable', async () => {
  const view = show(Kind.text, '看（https://example.com/lake），好看吗');
  await view.getByRole('link', { name: 'https://example.com/lake', exact: true }).click();
  expect(openLink).toHaveBeenCalledWith('https://example.com/lake');
});

test('a bubble leaves room on the other side', () => {
  const width = (mine: boolean) =>
    show(Kind.text, '很长'.repeat(80), mine).element().querySelector('.chat-bubble')?.clientWidth;
  expect([width(true), width(false)]).toEqual([264, 308]);
});
