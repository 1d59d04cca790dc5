import { useEffect, useState } from 'preact/hooks';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RemoteImage, type RemoteImageProps } from '#ui_kit/pictures/remote_image.tsx';
import { RemoteAssetStore } from './remote_asset_store.ts';

interface AssetImageProps extends Pick<RemoteImageProps, 'alt' | 'fit'> {
  /** The name in the `RemoteAssetStore`. */
  name: string;
  width: number;
  /** Defaults to the width. */
  height?: number;
}

/** A picture of the `RemoteAssetStore`. Until it has loaded, its place is empty. */
export function AssetImage({ name, width, height = width, fit = 'contain', alt }: AssetImageProps) {
  const assets = useHolder(RemoteAssetStore);
  const [base, setBase] = useState<string | null>(null);
  useEffect(() => {
    assets.baseUrl().then(setBase, () => {}); // the next picture requests it again
  }, [assets]);
  if (base === null) return <div style={{ flex: 'none', width, height }} />;
  const missing = <Icon name="picture" size={Math.min(width, height)} color="#9e9e9e" />;
  return <RemoteImage {...{ width, height, fit, alt }} src={base + name} instead={missing} bare eager />;
}
