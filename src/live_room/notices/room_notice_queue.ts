import {
  decodeJsonMap,
  type JsonMap,
  readOrNull,
  requiredInt,
  requiredList,
  requiredText,
} from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { RoomStateHolder } from '../state/room_state_holder.ts';
import { roomNoticeWire as wire } from '../wire.ts';

interface NoticeSegment {
  readonly text: string;
  /** A CSS colour; null for the banner's own. */
  readonly color: string | null;
}

/** A notice for everybody in a room, in coloured parts. */
type RoomNotice = readonly NoticeSegment[];

/** When more notices wait, the oldest are dropped: otherwise they would appear later and later in a busy room. */
const MAX_WAITING = 10;

const NAME = '#fff867';
const OTHER_NAME = '#7fffe7';

/** Reads a notice about two people. Names are highlighted. */
function readTextNotice(map: JsonMap): RoomNotice {
  return [
    { text: requiredText(map, wire.name), color: NAME },
    { text: requiredText(map, wire.action), color: null },
    { text: requiredText(map, wire.otherName), color: OTHER_NAME },
    { text: requiredText(map, wire.thing), color: null },
  ];
}

function readSegmentNotice(map: JsonMap): RoomNotice {
  return requiredList(map, wire.segments).map((item) => {
    const segment = decodeJsonMap(item);
    return {
      text: requiredText(segment, wire.text),
      color: parseNoticeColour(requiredText(segment, wire.color)),
    };
  });
}

/** Readers by the notice's type. */
const readers: Readonly<Record<number, (map: JsonMap) => RoomNotice>> = {
  1: readTextNotice,
  2: readSegmentNotice,
  3: readSegmentNotice,
  109: readSegmentNotice,
};

export function readRoomNotice(payload: JsonMap): RoomNotice | null {
  return readOrNull(() => readers[requiredInt(payload, wire.kind)]?.(payload) ?? null);
}

/**
 * Reads a colour of three, six or eight hexadecimal digits; of eight, the first two are the opacity. Throws for
 * anything else.
 */
export function parseNoticeColour(text: string): string | null {
  const digits = text.replace(/^#/, '');
  if (digits === '') return null;
  const [, alpha = '', color] = /^([\da-f]{2})?([\da-f]{6}|[\da-f]{3})$/i.exec(digits) ?? [];
  if (!color || (alpha && color.length === 3)) throw new SyntaxError(`no colour: ${text}`);
  return `#${color}${alpha}`;
}

/** Notices for everybody in a room, shown one at a time. */
export class RoomNoticeQueue {
  private readonly scope = new Scope();
  private readonly currentHolder = this.scope.own(new ValueHolder<RoomNotice | null>(null));
  private pending: readonly RoomNotice[] = [];

  readonly current: ReadonlySignal<RoomNotice | null> = this.currentHolder;

  constructor(room: Pick<RoomStateHolder, 'worker'>) {
    this.scope.own(
      room.worker.updates.listen(({ events = [], late }) => {
        if (late) return;
        const notices = events.flatMap(({ kind, payload }) => {
          const notice = kind === 'notice' ? readRoomNotice(payload) : null;
          return notice ? [notice] : [];
        });
        this.pending = [...this.pending, ...notices].slice(-MAX_WAITING);
        if (!this.currentHolder.peek()) this.advance();
      }),
    );
  }

  /** Shows the next notice. */
  advance(): void {
    const [next = null, ...others] = this.pending;
    this.pending = others;
    this.currentHolder.value = next;
  }

  release(): void {
    this.scope.release();
  }
}
