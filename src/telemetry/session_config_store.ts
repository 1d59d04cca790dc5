import { computed } from '@preact/signals-core';
import type { Events } from '#core/emitter.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { SettingKey, type SettingsStore } from '#data/settings_store.ts';
import type { Device, PackageFacts } from '#platform/platform.ts';
import type { LogRecord } from './telemetry.ts';
import { clientTexts, recordKeys, recordTexts } from './wire.ts';

/**
 * The facts about this installation and its device that the services may know, collected once at the start. A
 * fixed text stands for each fact that is not known yet.
 */
export class SessionConfigStore {
  private readonly scope = new Scope();
  private readonly deviceIdentityHolder = new ValueHolder('');
  private readonly channel = new ValueHolder<string>(clientTexts.product);
  private readonly handoffFallbackFlagHolder = new ValueHolder(false);

  /** The id of this installation. Created once; empty until it is read. */
  readonly deviceIdentity: ReadonlySignal<string> = this.deviceIdentityHolder;

  /** Resolves when all available facts are known. */
  readonly gathered: Promise<unknown>;

  /** How many times the application has been started, including this time. */
  readonly launchCount: Promise<number>;

  /** Whether opening a payment page in another application has ever failed. */
  readonly handoffFallbackFlag: ReadonlySignal<boolean> = this.handoffFallbackFlagHolder;

  /** Describes the application to its services. */
  readonly clientDescription = computed(() => {
    const { platform, system, model } = this.device;
    const product = `${clientTexts.product}/${this.application.build}`;
    return `${clientTexts.prefix} (${platform}; ${system}; ${model}) ${product} ${this.channel.value}`;
  });

  /** Facts that every record for the log service contains. */
  readonly recordFacts = computed<LogRecord>(() => {
    const { platform, system, model } = this.device;
    return {
      [recordKeys.deviceId]: this.deviceIdentityHolder.value,
      [recordKeys.version]: this.application.version,
      [recordKeys.build]: this.application.build,
      [recordKeys.platform]: platform,
      [recordKeys.system]: system,
      [recordKeys.model]: model,
      [recordKeys.channel]: this.channel.value,
      [recordKeys.handoff]: this.handoffFallbackFlagHolder.value
        ? recordTexts.handoffFailed
        : recordTexts.handoffWorks,
    };
  });

  private readonly application: PackageFacts;
  private readonly device: { platform: string; system: string; model: string };

  constructor(
    private readonly settings: Pick<SettingsStore, 'readText' | 'readInt' | 'readBool' | 'write'>,
    device: Pick<Device, 'application' | 'facts'>,
    /** Emits the channel that installed the application, when the native shell reports it. */
    channels: Events<string>,
  ) {
    this.application = device.application;
    const { systemName, systemVersion, brand, model } = device.facts;
    this.device = {
      platform: systemName ?? clientTexts.android,
      system: systemVersion ?? clientTexts.unknown,
      model: [brand, model].filter(Boolean).join(' ') || clientTexts.unknown,
    };
    this.scope.own(
      channels.listen((channel) => {
        this.channel.value = channel;
      }),
    );
    this.launchCount = this.countLaunch();
    const loads = [this.launchCount, this.loadIdentity(), this.loadHandoff()];
    this.gathered = Promise.all(
      loads.map((load) => load.catch((error) => console.warn('a client fact is missing', error))),
    );
  }

  /** The client description for the gateway's requests. */
  clientInfo(): string {
    return this.clientDescription.peek();
  }

  deviceId(): string {
    return this.deviceIdentityHolder.peek();
  }

  async persistHandoffFallbackFlag(): Promise<void> {
    this.handoffFallbackFlagHolder.value = true;
    await this.settings.write(SettingKey.paymentHandoffFailed, true);
  }

  release(): void {
    this.scope.release();
  }

  private async loadIdentity(): Promise<void> {
    const stored = await this.settings.readText(SettingKey.generatedId);
    this.deviceIdentityHolder.value = stored ?? newInstallationId();
    if (stored === null) await this.settings.write(SettingKey.generatedId, this.deviceIdentityHolder.peek());
  }

  private async countLaunch(): Promise<number> {
    const count = ((await this.settings.readInt(SettingKey.startCount)) ?? 0) + 1;
    await this.settings.write(SettingKey.startCount, count);
    return count;
  }

  private async loadHandoff(): Promise<void> {
    this.handoffFallbackFlagHolder.value =
      (await this.settings.readBool(SettingKey.paymentHandoffFailed)) ?? false;
  }
}

/** A random UUID of version 8, which is for custom ids. */
function newInstallationId(): string {
  const random = crypto.randomUUID();
  return `${random.slice(0, 14)}8${random.slice(15)}`;
}
