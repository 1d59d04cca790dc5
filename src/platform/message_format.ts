/** Marks where the JSON refers to bytes that follow it, by their start and end. No text from outside can equal it. */
const BYTES = '\0bytes';
const LENGTH_BYTES = 4;

/**
 * Packs a message of plain values and bytes into one web socket frame. Without bytes the frame is JSON text.
 * With bytes it is binary: the length of the JSON, the JSON, then all the bytes.
 */
export function packMessage(message: object): string | Uint8Array<ArrayBuffer> {
  const parts = new Parts();
  const json = JSON.stringify(parts.extract(message));
  if (parts.length === 0) return json;
  const text = new TextEncoder().encode(json);
  const packed = new Uint8Array(LENGTH_BYTES + text.length + parts.length);
  new DataView(packed.buffer).setUint32(0, text.length);
  packed.set(text, LENGTH_BYTES);
  parts.copyTo(packed.subarray(LENGTH_BYTES + text.length));
  return packed;
}

/** Unpacks a frame. Byte arrays in the result are views into the frame, not copies. */
export function unpackMessage(frame: string | ArrayBuffer | Uint8Array): unknown {
  if (typeof frame === 'string') return JSON.parse(frame);
  const packed =
    frame instanceof ArrayBuffer
      ? new Uint8Array(frame)
      : new Uint8Array(frame.buffer, frame.byteOffset, frame.length);
  const end = LENGTH_BYTES + new DataView(packed.buffer, packed.byteOffset).getUint32(0);
  const parts = packed.subarray(end);
  return JSON.parse(new TextDecoder().decode(packed.subarray(LENGTH_BYTES, end)), (_, value) => {
    const place = value?.[BYTES];
    return place ? parts.subarray(...(place as [number, number])) : value;
  });
}

class Parts {
  length = 0;
  private readonly parts: Uint8Array[] = [];

  /** Returns the value itself when it holds no bytes, otherwise a copy that refers to them. */
  extract(value: unknown): unknown {
    if (typeof value !== 'object' || value === null) return value;
    if (value instanceof Uint8Array) return this.take(value);
    if (Array.isArray(value)) {
      let copy: unknown[] | undefined;
      for (let at = 0; at < value.length; at++) {
        const plain = this.extract(value[at]);
        if (plain === value[at]) continue;
        copy ??= [...value];
        copy[at] = plain;
      }
      return copy ?? value;
    }
    let copy: Record<string, unknown> | undefined;
    for (const key in value) {
      const member = (value as Record<string, unknown>)[key];
      const plain = this.extract(member);
      if (plain === member) continue;
      copy ??= { ...value };
      copy[key] = plain;
    }
    return copy ?? value;
  }

  copyTo(place: Uint8Array): void {
    let at = 0;
    for (const part of this.parts) {
      place.set(part, at);
      at += part.length;
    }
  }

  private take(bytes: Uint8Array): object {
    const start = this.length;
    this.length += bytes.length;
    this.parts.push(bytes);
    return { [BYTES]: [start, this.length] };
  }
}
