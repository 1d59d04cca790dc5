/*
 * Shows pictures and videos as small pressable previews in a chat and opens them large in a
 * dialog. Both kinds load in the background while something else holds their place: the earlier
 * picture, or a dark area for a video. Each load ignores its result once the component is gone or
 * its input has changed.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks';
import type { AsyncCache } from '#core/async_cache.ts';
import { VideoView } from '#media/video/video_view.tsx';
import { IconButton } from '#ui_kit/controls/buttons.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import type { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { useLayer, useLayers } from '#ui_kit/layers/use_layers.ts';
import { loadPicture } from '#ui_kit/pictures/load_picture.ts';
import { RemoteImage, rememberShown } from '#ui_kit/pictures/remote_image.tsx';
import { ZoomableImage } from '#ui_kit/pictures/zoomable_image.tsx';
import './media_messages.css';
import { texts } from './texts.ts';

const barrier = 'rgb(0 0 0 / 87%)';

export function ImageMessage({ address: latest }: { address: string }) {
  const layers = useLayers();
  // The preview opens the address that is on show now, which can still be the earlier one.
  const address = useLoadedAddress(latest);
  return (
    <Pressable class="media-message" label={texts.picture} onPress={() => openImagePreview(layers, address)}>
      <RemoteImage src={address} width={160} height={160} />
    </Pressable>
  );
}

/** Shows an own picture from the device until the uploaded one has loaded. */
function useLoadedAddress(latest: string): string {
  const [shown, setShown] = useState(latest);
  useEffect(() => {
    if (latest === shown) return;
    // Turned off when `latest` changes again, so a slow load cannot replace a newer picture.
    let here = true;
    const show = () => here && setShown(latest);
    // `show` also runs after a failure, so the new address is used in any case, only without the
    // smooth change.
    loadPicture(latest)
      .then(() => rememberShown(latest))
      .then(show, show);
    return () => {
      here = false;
    };
  }, [latest]);
  return shown;
}

interface VideoMessageProps {
  address: string;
  thumbnails: AsyncCache<string, ImageBitmap>;
}

export function VideoMessage({ address, thumbnails }: VideoMessageProps) {
  const layers = useLayers();
  return (
    <Pressable class="media-message" label={texts.video} onPress={() => openVideoDialog(layers, address)}>
      <VideoThumbnailView key={address} address={address} thumbnails={thumbnails} />
      <Icon name="play" size={26} filled />
    </Pressable>
  );
}

/** The first frame of a video. Its place stays dark while there is none. */
function VideoThumbnailView({ address, thumbnails }: VideoMessageProps) {
  // A frame that is already in the cache is there at the first render, without a dark moment.
  const [picture, setPicture] = useState(() => thumbnails.peek(address));
  const canvas = useRef<HTMLCanvasElement>(null);
  // `address` is no dependency, because the parent uses it as `key`: another address makes a new
  // component with fresh state. A failed load leaves the place dark.
  useEffect(() => {
    let here = true;
    thumbnails.get(address).then(
      (loaded) => here && setPicture(loaded),
      () => {},
    );
    return () => {
      here = false;
    };
  }, [thumbnails]);
  // Setting the width or height of a canvas clears it, so the frame is drawn after the render has
  // set them, and before the browser paints.
  useLayoutEffect(() => {
    if (picture) canvas.current?.getContext('2d')?.drawImage(picture, 0, 0);
  }, [picture]);
  return <canvas ref={canvas} width={picture?.width ?? 0} height={picture?.height ?? 0} />;
}

function openImagePreview(layers: Pick<LayerStack, 'dialog'>, address: string): void {
  void layers.dialog(() => <ImagePreview address={address} />, { barrier, label: texts.picture });
}

function openVideoDialog(layers: Pick<LayerStack, 'dialog'>, address: string): void {
  void layers.dialog(() => <VideoPlayerDialog address={address} />, { barrier, label: texts.video });
}

function ImagePreview({ address }: { address: string }) {
  return (
    <div class="media-preview picture">
      <ZoomableImage src={address} label={texts.picture} />
      <CloseButton />
    </div>
  );
}

/** Space around an opened video. */
const MARGIN = 16;

function VideoPlayerDialog({ address }: { address: string }) {
  // Square until the video reports its real ratio.
  const [ratio, setRatio] = useState(1);
  const { width, height } = screenMetrics.value;
  // The width that fits both ways. On a screen of 844 by 390 with ratio 1.5, the sides allow 812
  // and the height allows (390 - 64) * 1.5 = 489, so the video is 489 wide.
  const widest = Math.min(width - 2 * MARGIN, (height - 4 * MARGIN) * ratio);
  return (
    <div class="media-preview video" style={{ width: widest, aspectRatio: ratio }}>
      <VideoView address={address} onRatio={setRatio} />
      <CloseButton />
    </div>
  );
}

/**
 * Takes the layer from its surroundings, so both dialogs can use it without passing a callback.
 */
function CloseButton() {
  const layer = useLayer();
  return (
    <div class="close">
      <IconButton icon="close" label={texts.close} onPress={() => layer.close()} />
    </div>
  );
}
