import { useLayoutEffect, useState } from 'preact/hooks';

/** An object URL for a blob, revoked when the view leaves. Empty at first. */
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
