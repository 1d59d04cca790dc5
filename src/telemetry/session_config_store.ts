import { computed } from '@preact/signals-core';
import type { Events } from '#core/emitter.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { SettingKey, type SettingsStore } from '#data/settings_store.ts';
import type { Device, PackageFacts } from '#platform/platform.ts';
import type { LogRecord } from './telemetry.ts';
import { clientTexts, recordKeys, recordTexts } from './wire.ts';

/**
 * What the services are told of this installation and its device, and nothing more: gathered once at
 * the start. Until a fact is known its place holds a fixed text.
 */
export class SessionConfigStore {
  private readonly scope = new Scope();
  private readonly deviceIdentityHolder = new ValueHolder('');
  private readonly channel = new ValueHolder<string>(clientTexts.product);
  private readonly handoffFallbackFlagHolder = new ValueHolder(false);
  private readonly device = new ValueHolder({
    platform: clientTexts.android as string,
    system: clientTexts.unknown as string,
    model: clientTexts.unknown as string,
  });

  /** This installation's own id: made once, empty until it is read. */
  readonly deviceIdentity: ReadonlySignal<string> = this.deviceIdentityHolder;

  /** Done when everything is known that can be. */
  readonly gathered: Promise<unknown>;

  /** How many times the application was started, this time included. */
  readonly launchCount: Promise<number>;

  /** A payment page could not be handed to another application; true for good once it happened. */
  readonly handoffFallbackFlag: ReadonlySignal<boolean> = this.handoffFallbackFlagHolder;

  /** How the application names itself to its services. */
  readonly clientDescription = computed(() => {
    const { platform, system, model } = this.device.value;
    const product = `${clientTexts.product}/${this.application.build}`;
    return `${clientTexts.prefix} (${platform}; ${system}; ${model}) ${product} ${this.channel.value}`;
  });

  /** What every record for the log service carries. */
  readonly recordFacts = computed<LogRecord>(() => {
    const { platform, system, model } = this.device.value;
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

  constructor(
    private readonly settings: Pick<SettingsStore, 'readText' | 'readInt' | 'readBool' | 'write'>,
    device: Pick<Device, 'application' | 'facts'>,
    /** The channel through which the application was installed, when its shell tells. */
    channels: Events<string>,
  ) {
    this.application = device.application;
    this.scope.own(
      channels.listen((channel) => {
        this.channel.value = channel;
      }),
    );
    this.launchCount = this.countLaunch();
    const loads = [this.launchCount, this.loadIdentity(), this.loadDevice(device), this.loadHandoff()];
    this.gathered = Promise.all(
      loads.map((load) => load.catch((error) => console.warn('a client fact is missing', error))),
    );
  }

  /** The two texts by which the gateway names who asks. */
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

  private async loadDevice(device: Pick<Device, 'facts'>): Promise<void> {
    const facts = await device.facts();
    this.device.update(({ platform, system, model }) => ({
      platform: facts.systemName ?? platform,
      system: facts.systemVersion ?? system,
      model: [facts.brand, facts.model].filter(Boolean).join(' ') || model,
    }));
  }

  private async loadHandoff(): Promise<void> {
    this.handoffFallbackFlagHolder.value =
      (await this.settings.readBool(SettingKey.paymentHandoffFailed)) ?? false;
  }
}

/** A random UUID in version 8, the one for identifiers of an application's own making. */
function newInstallationId(): string {
  const random = crypto.randomUUID();
  return `${random.slice(0, 14)}8${random.slice(15)}`;
}
