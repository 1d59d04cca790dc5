/** The parts of an MP4 or MOV file that contain others in which a note may stand. */
const CONTAINERS = ['moov', 'trak'];
/** The parts with the notes of phones and photo programs, such as the place where a video was filmed. */
const NOTES = ['udta', 'meta', 'uuid'];
const FIRST_PARTS = ['ftyp', 'moov', 'mdat', 'wide', 'free', 'skip'];
/** Players skip a part with this name. */
const EMPTY = 'free';

interface Note {
  /** Where its name begins. */
  readonly name: number;
  readonly content: number;
  readonly end: number;
}

/**
 * Empties the notes in a video, so that it does not tell where it was filmed. Nothing changes its place in the file.
 * Other formats stay as they are.
 */
export async function withoutNotes(video: File): Promise<File> {
  const pieces: BlobPart[] = [];
  let copied = 0;
  for (const { name, content, end } of await findNotes(video, 0, video.size)) {
    pieces.push(
      video.slice(copied, name),
      EMPTY,
      video.slice(name + 4, content),
      new Uint8Array(end - content),
    );
    copied = end;
  }
  if (copied === 0) return video;
  const { name, type, lastModified } = video;
  return new File([...pieces, video.slice(copied)], name, { type, lastModified });
}

/** In the order of the file. */
async function findNotes(video: Blob, from: number, to: number): Promise<Note[]> {
  const found: Note[] = [];
  for (let at = from; at + 8 <= to; ) {
    const head = new DataView(await video.slice(at, at + 16).arrayBuffer());
    const name = String.fromCharCode(...new Uint8Array(head.buffer, 4, 4));
    if (at === 0 && !FIRST_PARTS.includes(name)) return [];
    const short = head.getUint32(0);
    const isLong = short === 1 && head.byteLength === 16;
    const size = isLong ? Number(head.getBigUint64(8)) : short || to - at; // 0 means up to the end
    if (size < 8) break; // damaged
    const content = at + (isLong ? 16 : 8);
    const end = Math.min(at + size, to);
    if (NOTES.includes(name)) found.push({ name: at + 4, content, end });
    if (CONTAINERS.includes(name)) found.push(...(await findNotes(video, content, end)));
    at = end;
  }
  return found;
}
