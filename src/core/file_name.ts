/** The text after the last dot of a file name; empty when there is no dot. */
export function extensionOf(name: string): string {
  const dot = name.lastIndexOf('.');
  return dot < 0 ? '' : name.slice(dot + 1);
}

/**
 * The name under which a picked file is stored. Keeps only the extension of its original name, which may
 * contain anything.
 */
export function storedName(name: string, file: File): string {
  const extension = extensionOf(file.name);
  return /^\w{1,16}$/.test(extension) ? `${name}.${extension}` : name;
}
