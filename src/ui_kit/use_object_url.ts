import { useLayoutEffect, useState } from 'preact/hooks';

/** Under this address the page can show what it holds; empty at first. */
export function useObjectUrl(content: Blob | null): string {
  const [address, setAddress] = useState('');
  useLayoutEffect(() => {
    if (!content) return setAddress('');
    const next = URL.createObjectURL(content);
    setAddress(next);
    return () => URL.revokeObjectURL(next);
  }, [content]);
  return address;
}
