import { batch, untracked } from '@preact/signals-core';
import { type Age, ageOfAnswer, neverYet } from '#core/age.ts';
import { LatestOnly } from '#core/latest_only.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { EditableItem } from '#data/posts/editable_item.ts';
import type { Uploader } from '#media/upload/uploader.ts';
import { CoverUpload } from '../pictures/cover_upload.ts';
import { texts } from '../texts.ts';
import type { SeriesRequests, SeriesValues } from './series_requests.ts';

export const MAX_SERIES_TITLE_LENGTH = 12;
export const MAX_SERIES_TEXT_LENGTH = 140;

/** After this time the series may have been changed on another device. */
const FRESH_MS = 30_000;

/** A number field with its allowed range. */
export class NumberSetting {
  readonly input: ValueHolder<string>;

  constructor(
    value: number | undefined,
    readonly range: { readonly least: number; readonly most: number },
    private readonly messages: { readonly missing: string; readonly outside: string },
  ) {
    this.input = new ValueHolder(value === undefined ? '' : String(value));
  }

  /** While typing, only a value above the maximum is corrected: a 5 may become 500. */
  typed(): void {
    this.clampNumberInput(0);
  }

  submitted(): void {
    this.clampNumberInput(this.range.least);
  }

  /** Returns the number; fails with a message for the person when it is out of range. */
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
  const plain = text.normalize('NFKC'); // a Chinese keyboard may write wide digits
  return /^\s*[+-]?\d+\s*$/.test(plain) ? Number(plain) : null;
}

const fieldNames = ['title', 'description', 'wholePrice', 'clipPrice', 'freeClips'] as const;
type FieldName = (typeof fieldNames)[number];

/** What a field says before the person changes it. */
const textIn = (item: EditableItem | null, name: FieldName) => String(item?.[name] ?? '');

/**
 * The form for a series, new or existing, in two steps: its description, then its price. What the person has not
 * changed follows the series, which may be changed elsewhere.
 */
export class ItemEditor {
  private readonly onStepHolder = new ValueHolder<1 | 2>(1);

  readonly onStep: ReadonlySignal<1 | 2> = this.onStepHolder;
  readonly cover: CoverUpload;
  readonly title: ValueHolder<string>;
  readonly description: ValueHolder<string>;
  readonly wholePrice: NumberSetting;
  readonly clipPrice: NumberSetting;
  readonly freeClips: NumberSetting;
  private readonly touched = new Set<string>();
  private readonly loads = new LatestOnly();
  private age: Age = neverYet;

  constructor(
    uploader: Pick<Uploader, 'uploadFile'>,
    private readonly requests: Pick<SeriesRequests, 'find'>,
    /** The series to edit, as far as it is known; null for a new one. */
    private item: EditableItem | null,
  ) {
    this.cover = new CoverUpload(uploader, item?.coverUrl);
    this.title = new ValueHolder(textIn(item, 'title'));
    this.description = new ValueHolder(textIn(item, 'description'));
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

  refreshIfStale(): void {
    if (this.item && this.age() >= FRESH_MS) untracked(() => void this.loadPresent());
  }

  /** Whether the person loses something by leaving. */
  get changed(): boolean {
    const isChanged = (name: FieldName) => this.field(name).peek() !== textIn(this.item, name);
    return this.cover.coverPreview.peek() !== null || fieldNames.some(isChanged);
  }

  /** Goes to the second step. Fails with a message for the person while the first is incomplete. */
  next(): void {
    this.validateTextInputs();
    this.onStepHolder.value = 2;
  }

  back(): void {
    this.onStepHolder.value = 1;
  }

  /** The values to send. Fails with a message for the person at the first invalid one. */
  values(): SeriesValues {
    return { ...this.validateTextInputs(), ...this.validateRangeInputs() };
  }

  /**
   * The values that the person has changed. One that was sent stays among them, even if the person takes it back: the
   * service may have it, although the answer was lost.
   */
  changes(): Partial<SeriesValues> {
    const changed = Object.entries(this.values()).filter(([name, value]) => {
      if (value !== (this.item?.[name as keyof SeriesValues] ?? '')) this.touched.add(name);
      return this.touched.has(name);
    });
    return Object.fromEntries(changed);
  }

  validateTextInputs(): Pick<SeriesValues, 'coverUrl' | 'title' | 'description'> {
    const { coverUrl, coverPreview } = this.cover;
    if (!coverUrl) throw new Error(coverPreview.peek() ? texts.coverNotReady : texts.coverMissing);
    const title = this.title.peek().trim();
    if (title === '') throw new Error(texts.titleMissing);
    if (title.length > MAX_SERIES_TITLE_LENGTH) throw new Error(texts.titleTooLong);
    const description = this.description.peek().trim();
    if (description.length > MAX_SERIES_TEXT_LENGTH) throw new Error(texts.descriptionTooLong);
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
    this.loads.release();
    this.cover.release();
  }

  private field(name: FieldName): ValueHolder<string> {
    const field = this[name];
    return field instanceof NumberSetting ? field.input : field;
  }

  private async loadPresent(): Promise<void> {
    const turn = this.loads.begin();
    this.age = ageOfAnswer();
    try {
      const present = await this.requests.find(this.item!.id, turn.signal);
      if (present && turn.current) this.follow(present);
    } catch {
      if (turn.current) this.age = neverYet; // tried again at the next look
    }
  }

  private follow(present: EditableItem): void {
    const before = this.item;
    this.item = present;
    batch(() => {
      for (const name of fieldNames) {
        const field = this.field(name);
        if (!this.touched.has(name) && field.peek() === textIn(before, name))
          field.value = textIn(present, name);
      }
      if (this.cover.coverPreview.peek() === null) this.cover.coverUrl = present.coverUrl;
    });
  }
}
