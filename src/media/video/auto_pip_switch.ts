/*
 * Ties automatic picture-in-picture to a setting through an effect that lives until release.
 */
import { effect } from '@preact/signals-core';
import type { SettingsProvider } from '#account/settings_provider.ts';
import { Scope } from '#core/scope.ts';
import type { PictureInPicture } from '#platform/platform.ts';

const UPRIGHT = { width: 9, height: 16 };

/** Turns automatic picture-in-picture on while a page lives, following the person's setting. */
export class AutoPipSwitch {
  private readonly scope = new Scope();

  constructor(
    { settings }: Pick<SettingsProvider, 'settings'>,
    window: Pick<PictureInPicture, 'openAutomatically'>,
  ) {
    // The function that openAutomatically returns becomes the effect's cleanup, so it runs before
    // the next evaluation and when the scope is released.
    this.scope.own(
      effect(() => (settings.value.pictureInPicture ? window.openAutomatically(UPRIGHT) : undefined)),
    );
  }

  release(): void {
    this.scope.release();
  }
}
