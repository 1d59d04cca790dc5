import { computed } from '@preact/signals-core';
import { accountPattern } from '#account/session/sign_in.ts';
import { Countdown } from '#core/countdown.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { SettingKey, type SettingsStore } from '#data/settings_store.ts';
import { CheckedField, plainNumber } from './checked_field.ts';
import { texts } from './texts.ts';

const PAUSE_S = 60;

/** Counts the requests of all forms, which share the stored ticket. */
let requests = 0;
/** The request that the stored ticket belongs to. */
let newestAnswered = 0;

export interface CodeProof {
  readonly phone: string;
  readonly code: string;
  readonly ticket: number;
}

/** The form to sign in with a phone number and a code. Code and pause are stored, so they outlast the form. */
export class CodeForm {
  private readonly scope = new Scope();
  /** The latest code that this form has requested. Another form may have requested one since. */
  private requested: Pick<CodeProof, 'phone' | 'ticket'> | undefined;
  private readonly pause = this.scope.own(new ValueHolder<Countdown | null | undefined>(undefined));

  readonly phone = new CheckedField((text) =>
    accountPattern.test(plainNumber(text)) ? null : texts.phoneError,
  );
  readonly code = new CheckedField((text) => (/^.{4,8}$/.test(plainNumber(text)) ? null : texts.codeError));

  /** Seconds until another code can be requested: null when it can be now, undefined until that is known. */
  readonly secondsLeft: ReadonlySignal<number | null | undefined> = computed(() => {
    const pause = this.pause.value;
    return pause ? pause.secondsLeft.value || null : pause;
  });

  constructor(
    private readonly settings: Pick<SettingsStore, 'readInt' | 'write'>,
    private readonly request: (phone: string) => Promise<number>,
  ) {}

  /** Call each time the form appears: another form may have requested a code meanwhile. */
  start(): void {
    void this.restoreCountdown();
  }

  async requestCode(): Promise<void> {
    const phone = plainNumber(this.phone.text.peek());
    const number = ++requests;
    const ticket = await this.request(phone);
    if (number < newestAnswered) return; // a newer code has been sent since, and has another ticket
    newestAnswered = number;
    this.requested = { phone, ticket };
    await this.settings.write(SettingKey.signInTicket, ticket);
    await this.settings.write(SettingKey.codeResendTime, Date.now() + PAUSE_S * 1000);
    this.pauseFor(PAUSE_S);
  }

  /** Shows the errors of both fields. */
  validate(): boolean {
    const phone = this.phone.validate();
    return this.code.validate() && phone;
  }

  /** Null when no code was requested for this phone number. */
  async proof(): Promise<CodeProof | null> {
    const phone = plainNumber(this.phone.text.peek());
    const ticket = await this.settings.readInt(SettingKey.signInTicket);
    if (ticket === null) return null;
    if (this.requested?.ticket === ticket && this.requested.phone !== phone) return null;
    return { phone, code: plainNumber(this.code.text.peek()), ticket };
  }

  release(): void {
    this.scope.release();
  }

  private async restoreCountdown(): Promise<void> {
    const until = await this.settings.readInt(SettingKey.codeResendTime).catch(() => null);
    if (this.pause.peek()) return;
    const seconds = Math.trunc(((until ?? 0) - Date.now()) / 1000);
    // More than the whole pause is left only if the clock was set back.
    if (seconds > 0 && seconds <= PAUSE_S) this.pauseFor(seconds);
    else this.pause.value = null;
  }

  private pauseFor(seconds: number): void {
    const onEnd = () => {
      this.pause.value = null;
      this.scope.drop(countdown);
      void this.settings.write(SettingKey.codeResendTime, null);
    };
    const countdown = this.scope.own(new Countdown(seconds * 1000, onEnd));
    this.pause.value = countdown;
  }
}
