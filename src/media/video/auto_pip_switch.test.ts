import { expect, test } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import { AutoPipSwitch } from './auto_pip_switch.ts';

test('automatic picture-in-picture follows the setting while the page lives', () => {
  const usual = { pictureInPicture: true, feedLayout: null, autoplayOnWifi: true };
  const settings = new ValueHolder(usual);
  const asked: string[] = [];
  const page = new AutoPipSwitch(
    { settings },
    {
      openAutomatically({ width, height }) {
        asked.push(`${width}:${height}`);
        return () => asked.push('no');
      },
    },
  );
  settings.value = { ...usual, pictureInPicture: false };
  settings.value = { ...usual, pictureInPicture: true };
  page.release();
  settings.value = usual;
  // On at the start, off, on again, then withdrawn by the release; the change after that adds
  // nothing.
  expect(asked).toEqual(['9:16', 'no', '9:16', 'no']);
});
