import { effect, untracked } from '@preact/signals-core';
import { Scope } from '#core/scope.ts';
import { askOnce, type Gateway } from '#net/gateway.ts';
import type { Device } from '#platform/platform.ts';
import type { SessionConfigStore } from './session_config_store.ts';
import type { Telemetry } from './telemetry.ts';
import { deviceReportWire as wire } from './wire.ts';

/**
 * Registers this installation with the gateway after the first frame, and again whenever another person signs
 * in, because the call carries the person's token.
 */
export class DeviceReport {
  private readonly scope = new Scope();
  private identityFlushed = false;

  constructor(
    private readonly gateway: Gateway,
    private readonly device: Pick<Device, 'application'>,
    facts: Pick<SessionConfigStore, 'deviceIdentity'>,
    telemetry: Pick<Telemetry, 'enabled' | 'userId'>,
  ) {
    this.scope.own(
      effect(() => {
        const deviceId = facts.deviceIdentity.value;
        telemetry.userId.value; // reports again when the person changes
        if (telemetry.enabled.value && deviceId) untracked(() => this.send(deviceId));
      }),
    );
  }

  release(): void {
    this.scope.release();
  }

  private send(deviceId: string): void {
    const params = {
      [wire.packages]: [this.device.application.name],
      [wire.deviceId]: deviceId,
      [wire.platform]: wire.android,
      [wire.repeated]: this.identityFlushed,
    };
    this.identityFlushed = true;
    const call = { kind: 'plain', path: wire.path, params, signal: this.scope.signal } as const;
    askOnce(this.gateway, call).catch(() => {});
  }
}
