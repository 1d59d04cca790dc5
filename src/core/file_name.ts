/** What follows the last dot of a file's name; empty without one. */
export function extensionOf(name: string): string {
  const dot = name.lastIndexOf('.');
  return dot < 0 ? '' : name.slice(dot + 1);
}

/** What a picked file is called where it is kept: of its own name, which may hold anything, only the ending. */
export function storedName(name: string, file: File): string {
  const extension = extensionOf(file.name);
  return /^\w{1,16}$/.test(extension) ? `${name}.${extension}` : name;
}
