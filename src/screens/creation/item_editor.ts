import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { EditableItem } from '#data/editable_item.ts';
import type { Uploader } from '#media/upload/uploader.ts';
import { CoverUpload } from './cover_upload.ts';
import type { SeriesValues } from './series_requests.ts';
import { texts } from './texts.ts';

export const LONGEST_SERIES_TITLE = 12;
export const LONGEST_SERIES_TEXT = 140;

/** A whole number that the person sets, and what it may be. */
export class NumberSetting {
  readonly input: ValueHolder<string>;

  constructor(
    value: number | undefined,
    readonly range: { readonly least: number; readonly most: number },
    private readonly messages: { readonly missing: string; readonly outside: string },
  ) {
    this.input = new ValueHolder(value === undefined ? '' : String(value));
  }

  /** While one types, only what is too much is taken back: 5 may become 500. */
  typed(): void {
    this.clampNumberInput(0);
  }

  submitted(): void {
    this.clampNumberInput(this.range.least);
  }

  /** Fails with a message for the person. */
  validate(): number {
    const text = this.input.peek();
    if (text === '') throw new Error(this.messages.missing);
    const number = parseWhole(text);
    if (number === null || number < this.range.least || number > this.range.most) {
      throw new Error(this.messages.outside);
    }
    return number;
  }

  private clampNumberInput(least: number): void {
    const number = parseWhole(this.input.peek());
    this.input.value = number === null ? '' : String(Math.min(Math.max(number, least), this.range.most));
  }
}

function parseWhole(text: string): number | null {
  return /^\s*[+-]?\d+\s*$/.test(text) ? Number(text) : null;
}

/** A series that is being made or changed, in two steps: what it is, and what it costs. */
export class ItemEditor {
  private readonly step = new ValueHolder<1 | 2>(1);

  readonly onStep: ReadonlySignal<1 | 2> = this.step;
  readonly cover: CoverUpload;
  readonly title: ValueHolder<string>;
  readonly description: ValueHolder<string>;
  readonly wholePrice: NumberSetting;
  readonly clipPrice: NumberSetting;
  readonly freeClips: NumberSetting;

  constructor(
    uploader: Pick<Uploader, 'uploadFile'>,
    /** Null for a new one. */
    readonly item: EditableItem | null,
  ) {
    this.cover = new CoverUpload(uploader, item?.coverUrl);
    this.title = new ValueHolder(item?.title ?? '');
    this.description = new ValueHolder(item?.description ?? '');
    this.wholePrice = new NumberSetting(
      item?.wholePrice,
      { least: 100, most: 99_999 },
      { missing: texts.wholePriceMissing, outside: texts.wholePriceOutside },
    );
    this.clipPrice = new NumberSetting(
      item?.clipPrice,
      { least: 10, most: 990 },
      { missing: texts.clipPriceMissing, outside: texts.clipPriceOutside },
    );
    this.freeClips = new NumberSetting(
      item?.freeClips,
      { least: 1, most: 20 },
      { missing: texts.freeClipsMissing, outside: texts.freeClipsOutside },
    );
  }

  /** To the second step; fails with a message for the person while the first is not done. */
  next(): void {
    this.validateTextInputs();
    this.step.value = 2;
  }

  back(): void {
    this.step.value = 1;
  }

  /** All that is to be sent; fails with a message for the person at the first fault. */
  values(): SeriesValues {
    return { ...this.validateTextInputs(), ...this.validateRangeInputs() };
  }

  validateTextInputs(): Pick<SeriesValues, 'coverUrl' | 'title' | 'description'> {
    const { coverUrl, coverPreview } = this.cover;
    if (!coverUrl) throw new Error(coverPreview.peek() ? texts.coverNotReady : texts.coverMissing);
    const title = this.title.peek().trim();
    if (title === '') throw new Error(texts.titleMissing);
    if (title.length > LONGEST_SERIES_TITLE) throw new Error(texts.titleTooLong);
    const description = this.description.peek().trim();
    if (description.length > LONGEST_SERIES_TEXT) throw new Error(texts.descriptionTooLong);
    return { coverUrl, title, description };
  }

  validateRangeInputs(): Pick<SeriesValues, 'wholePrice' | 'clipPrice' | 'freeClips'> {
    return {
      wholePrice: this.wholePrice.validate(),
      clipPrice: this.clipPrice.validate(),
      freeClips: this.freeClips.validate(),
    };
  }

  release(): void {
    this.cover.release();
  }
}
