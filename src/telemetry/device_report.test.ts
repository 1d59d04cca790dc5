/*
 * Changes the facts that `DeviceReport` watches one at a time, and reads from the fake gateway
 * which calls each change caused.
 */
import { expect, test } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import { FakeGateway, unreachable } from '#testing/fake_gateway.ts';
import { DeviceReport } from './device_report.ts';
import { deviceReportWire as wire } from './wire.ts';

test('reports the installation once its facts are known and the page is drawn, and again for another person', () => {
  // The call fails, yet the next one says `repeated`, because the flag is set on sending and not
  // on success.
  const gateway = new FakeGateway({ [wire.path]: unreachable() });
  const [deviceIdentity, enabled, userId] = [
    new ValueHolder(''),
    new ValueHolder(false),
    new ValueHolder(''),
  ];
  const application = { name: 'lamp', version: '1.0.0', build: 1 };
  const report = new DeviceReport(gateway, { application }, { deviceIdentity }, { enabled, userId });
  const told = () => gateway.paramsOf(wire.path).map(({ repeated }) => repeated);

  enabled.value = true;
  // An empty device id holds the report back even when telemetry is enabled.
  expect(told()).toEqual([]);
  deviceIdentity.value = 'd1';
  expect(gateway.paramsOf(wire.path)).toEqual([
    { packages: ['lamp'], deviceId: 'd1', platform: 'android', repeated: false },
  ]);
  userId.value = 'u7';
  expect(told()).toEqual([false, true]);
  report.release();
  // The release has ended the effect, so this change causes no third call.
  userId.value = '';
  expect(told()).toEqual([false, true]);
});
