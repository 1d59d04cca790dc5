/*
 * Two bare pages that each give one address to a viewer. The frame's scrolling is off in both, and
 * neither has a title.
 */
import { VideoView } from '#media/video/video_view.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { ZoomableImage } from '#ui_kit/pictures/zoomable_image.tsx';
import { texts } from './texts.ts';

/** Shows one picture as large as the page. */
export function ImageViewerPage({ address }: { address: string }) {
  return (
    <PageFrame scrolls={false}>
      <ZoomableImage src={address} label={texts.viewPicture} />
    </PageFrame>
  );
}

export function VideoPage({ address }: { address: string }) {
  return (
    <PageFrame scrolls={false}>
      <VideoView address={address} />
    </PageFrame>
  );
}
