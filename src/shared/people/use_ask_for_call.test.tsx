/*
 * Runs `useAskForCall` in a browser against a fake gateway and a fake microphone, and checks when
 * a call may begin. `showCaller` puts one button on a page and returns the fakes to steer and
 * inspect. The microphone function is the lever: what it does before it resolves happens between
 * the hook's first check and its request for the price. The tests click repeatedly inside polls,
 * since a tap soon after another is ignored.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { texts as accountTexts } from '#account/texts.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { fillText } from '#core/text_table.ts';
import { profileWire } from '#data/people/wire.ts';
import { Gateway } from '#net/gateway.ts';
import { Platform } from '#platform/platform.ts';
import { CallService } from '#realtime/calls/call_service.ts';
import { texts } from '#realtime/calls/texts.ts';
import { callWire as wire } from '#realtime/calls/wire.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { reportKeys } from '#telemetry/wire.ts';
import { FakeGateway, refusal } from '#testing/fake_gateway.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { Navigation } from '../navigation/navigation.ts';
import { useAskForCall } from './use_ask_for_call.tsx';

/** Shows a button that starts a call, on a page of its own. */
function showCaller(requestMicrophone = async () => 'ready') {
  // The price matches the 10 that the button passes, so an untouched entry lets the call begin.
  const entry = { [wire.id]: 7, [profileWire.userId]: '7', [wire.price]: 10 };
  const gateway = new FakeGateway({ [wire.entryPath]: entry });
  const telemetry = new RecordedTelemetry();
  const holders = releaseAfterTest(new HolderScope())
    .lend(CallService, newCallService())
    .lend(Gateway, gateway)
    .lend(Platform, { voiceEngine: { requestMicrophone } } as never)
    .lend(CurrentUserStore, { ready: async () => ({ callAppId: 'a' }) } as never)
    .lend(Telemetry, telemetry as never)
    .lend(Navigation, { prepare() {} } as never);
  const begin = vi.fn();
  const onNewPrice = vi.fn();
  const layers = releaseAfterTest(new LayerStack());
  function Caller() {
    const askForCall = useAskForCall();
    return (
      <button type="button" onClick={() => askForCall({ id: 7, price: 10 }, { begin, onNewPrice })}>
        call
      </button>
    );
  }
  render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers} />
    </HolderProvider>,
  );
  // The button lives on a pushed page rather than directly in the host, so that a test can pop it
  // and so unmount the hook's component.
  void layers.push(() => <Caller />);
  return { gateway, telemetry, begin, onNewPrice, layers };
}

/**
 * Two services made here notice each other's calls, which lets a second one play the part of
 * another window.
 */
const newCallService = () => releaseAfterTest(new CallService({} as never));

test('during a call nobody else can be called, even if it begins in another window while the browser asks for the microphone', async () => {
  let hangUp = () => {};
  const requestMicrophone = vi.fn(async () => 'ready');
  // The first request enters a call from a second service before it resolves. The hook's first
  // check has passed by then, so the refusal has to come from the check after the price request.
  // Later requests fall back to the plain answer.
  requestMicrophone.mockImplementationOnce(async () => {
    hangUp = newCallService().enterCall();
    return 'ready';
  });
  const { begin, telemetry } = showCaller(requestMicrophone);
  await page.getByText('call').click();
  await expect.element(page.getByText(texts.inCall)).toBeVisible();
  // Clicks once more and counts the attempts that have ended so far. The count shows that a click
  // really led to a new attempt and was not dropped as a double tap.
  const askAgain = async () => {
    await page.getByText('call').click();
    return telemetry.records.filter((record) => record[reportKeys.stage] === 'end').length;
  };
  // The first attempt ends at the second check, the next one at the first check. That later one
  // never reaches the microphone, which is why a single request is expected below.
  await expect.poll(askAgain).toBeGreaterThan(1);
  expect(requestMicrophone).toHaveBeenCalledOnce(); // the call has the microphone
  expect(begin).not.toHaveBeenCalled();
  hangUp();
  // The count of ended attempts is already above 0 here, so the expression yields how often
  // `begin` was called. Clicking goes on until the end of the call has been noticed.
  await expect.poll(async () => (await askAgain()) && begin.mock.calls.length).toBeGreaterThan(0);
});

test('calls nobody at a higher price than the one shown, also if it rises while the browser asks for the microphone', async () => {
  // Called through the variable, so a test step can replace it later and change what happens
  // during the next microphone request.
  let whileAsked = () => {};
  const { gateway, begin, onNewPrice } = showCaller(async () => {
    whileAsked();
    return 'ready';
  });
  const setPrice = (price: number) =>
    gateway.answer(wire.entryPath, { [wire.id]: 7, [profileWire.userId]: '7', [wire.price]: price });
  // Returns the last price reported as new and the number of calls begun, so one poll checks both
  // together.
  const askAgain = async () => {
    await page.getByText('call').click(); // a double tap is ignored
    return [onNewPrice.mock.lastCall?.[0].price, begin.mock.calls.length];
  };
  // With a refused price request the service's own message must reach the person, and no price is
  // reported.
  gateway.answer(wire.entryPath, refusal(404, '找不到这个人'));
  await page.getByText('call').click();
  await expect.element(page.getByText('找不到这个人')).toBeVisible();
  setPrice(10);
  // The price rises after the tap but before the hook asks for it. 250 is more than the agreed 10,
  // so `onNewPrice` gets the entry and `begin` stays at 0 calls.
  whileAsked = () => setPrice(250);
  await expect.poll(askAgain).toEqual([250, 0]);
  await expect.element(page.getByText(fillText(accountTexts.priceChanged, { price: 250 }))).toBeVisible();
  // A price of 0 is not above 10, so the call begins without a new question. The last reported
  // price therefore stays 250.
  whileAsked = () => setPrice(0); // the other person has called, too
  await expect.poll(askAgain).toEqual([250, 1]);
});

test('a person who leaves while the browser asks for the microphone has cancelled the call', async () => {
  let allow = (_: string) => {};
  // Stays unresolved until `allow` is called, which keeps the microphone question open while the
  // page is closed.
  const asked = new Promise<string>((resolve) => {
    allow = resolve;
  });
  const { telemetry, begin, layers } = showCaller(() => asked);
  await page.getByText('call').click();
  // The page has to go before the microphone is allowed. In the other order the attempt could run
  // on and begin the call.
  layers.popRouteWithResult();
  allow('ready');
  // The microphone was granted and nothing threw, so the attempt is logged without an error, and
  // that counts as cancelled.
  await expect
    .poll(() => telemetry.records.at(-1))
    .toMatchObject({ [reportKeys.stage]: 'end', [reportKeys.result]: 'cancelled' });
  expect(begin).not.toHaveBeenCalled();
});
