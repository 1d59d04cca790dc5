/*
 * Lets a person pick a still from a video or a photo from the gallery, crop it and close the page
 * with the result. A `CoverChoice` holds the current cover, the strip's frames and the mode; the
 * strip and the gallery button feed it, and the page shows whatever cover it has in the crop
 * editor. The editor shares a `CropView` with the done button, which redraws just the chosen area.
 * Sizes are derived from the screen width at each render, so the strip fits after a turn of the
 * device.
 */
import { useRef, useState } from 'preact/hooks';
import type { ReadonlySignal } from '#core/value_holder.ts';
import { CropEditor, CropView } from '#media/editing/crop_editor.tsx';
import { redrawPicture } from '#media/editing/redraw_picture.ts';
import { CoverChoice, STRIP_FRAMES } from '#media/picking/cover_choice.ts';
import { pickPhoto } from '#media/picking/pick_media.ts';
import { Platform } from '#platform/platform.ts';
import { IconButton } from '#ui_kit/controls/buttons.tsx';
import { useDrag } from '#ui_kit/controls/follow_drag.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { Box, Center, Column, Gap, Row } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useObjectUrl } from '#ui_kit/hooks/use_object_url.ts';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { COVER_RATIO } from '../pictures/cover_upload.ts';
import { texts } from '../texts.ts';
import './video_cover_page.css';

/** Width of everything beside the strip of frames: margins, gap and gallery button. */
const BESIDE_STRIP = 30 + 35 + 15;
/**
 * Share of the video that one press of an arrow key covers: 2 seconds in a video of 100.
 */
const KEY_STEP = 0.02;

interface VideoCoverPageProps {
  file: File;
  durationSeconds: number;
}

/** A page to choose a video's cover: one of its frames or a picture, cropped to 3:4. Closes with the cover. */
export function VideoCoverPage({ file, durationSeconds }: VideoCoverPageProps) {
  const layer = useLayer();
  const run = useRunAction();
  // Has to stay the same object for the page's whole life: the editor works on it, and confirming
  // reads the area from it.
  const [view] = useState(() => new CropView());
  const strip = stripSizes(screenMetrics.value.width);
  // The height is given in device pixels and rounded up: 45.3 at a pixel ratio of 2 becomes 91.
  const choice = useController(
    () => new CoverChoice(file, durationSeconds, Math.ceil(strip.frameHeight * devicePixelRatio)),
  );
  const cover = choice.cover.value;

  const confirm = () =>
    run(
      () => {
        // Thrown inside the action, so a missing cover or area is handled the same way as a failed
        // redraw, and the page stays open.
        if (!cover || !view.area) throw new Error(texts.coverFailed);
        return redrawPicture(cover, { area: view.area });
      },
      (cropped) => layer.close(cropped.file),
    );

  return (
    <PageFrame
      title={texts.chooseCover}
      background="#000"
      scrolls={false}
      actions={
        cover && (
          <Pressable
            onPress={() => void confirm()}
            style={{ padding: '4px 18px', marginRight: 9, borderRadius: 15, background: colors.accent }}
          >
            <Text size="body" weight={600}>
              {texts.done}
            </Text>
          </Pressable>
        )
      }
      footer={
        <Column padding={[20, 0]}>
          <Text size="compact" color="rgb(255 255 255 / 60%)" align="center">
            {choice.mode.value === 'frame' ? texts.slideForCover : texts.adjustCover}
          </Text>
          <Gap size={15} />
          {choice.mode.value === 'frame' ? (
            <FrameStrip choice={choice} sizes={strip} />
          ) : (
            <PickedCover choice={choice} width={strip.windowWidth} />
          )}
        </Column>
      }
    >
      {cover ? (
        <CropEditor picture={cover} ratio={COVER_RATIO} view={view} />
      ) : (
        <Center height="100%">
          <Spinner />
        </Center>
      )}
    </PageFrame>
  );
}

/**
 * On a screen 390 wide the strip gets 390 - 80 = 310, split evenly among the frames. The ratio is
 * width by height, so dividing a width by it gives the height.
 */
function stripSizes(screenWidth: number) {
  const width = screenWidth - BESIDE_STRIP;
  const frameWidth = width / STRIP_FRAMES;
  // Slightly wider than a frame and, at the same ratio, slightly taller. The frames are therefore
  // centred vertically in the strip, whose height is that of the window.
  const windowWidth = frameWidth + 3;
  return {
    width,
    frameWidth,
    frameHeight: frameWidth / COVER_RATIO,
    windowWidth,
    windowHeight: windowWidth / COVER_RATIO,
  };
}

interface FrameStripProps {
  choice: CoverChoice;
  sizes: ReturnType<typeof stripSizes>;
}

/** Frames of the whole video. Sliding the window along them chooses the cover. */
function FrameStrip({ choice, sizes }: FrameStripProps) {
  const { gallery } = useHolder(Platform);
  const run = useRunAction();
  const { width, frameWidth, frameHeight, windowWidth, windowHeight } = sizes;
  const lengthMs = choice.durationSeconds * 1000;
  /** How far along the strip the window is, from 0 to 1. */
  const [share, setShare] = useState(choice.frameTimeMs / lengthMs); // restored after a picture
  // The left edge marks the moment, but the window may not stick out at the end. With a strip of
  // 300 and a window of 30 it stops at 270, so shares from 0.9 to 1 look alike while they still
  // choose different moments.
  const left = Math.min(share * width, width - windowWidth);
  const element = useRef<HTMLDivElement>(null);
  /** Where the window was when the drag began. */
  const from = useRef(0);

  // Touches, drags and keys all come through here, so the limits hold for each of them: 1.2
  // becomes 1. The still is then requested for that moment, 0.505 of 100 seconds being 50500 ms.
  const moveTo = (next: number) => {
    const along = Math.min(Math.max(next, 0), 1);
    setShare(along);
    choice.grabCoverStill(Math.floor(along * lengthMs));
  };
  useDrag(element, {
    atOnce: true,
    /** Touching the strip beside the window moves the window there. */
    begun({ clientX }) {
      // Turns the screen position into a distance from the strip's left end, the same measure as
      // `left`.
      const at = clientX - element.current!.getBoundingClientRect().left;
      const beside = at < left || at > left + windowWidth;
      // A touch at 150 beside a window 30 wide starts from 135, which centres the window under the
      // finger. A touch on the window keeps its present place, so it does not jump.
      from.current = beside ? at - windowWidth / 2 : left;
      if (beside) moveTo(from.current / width);
    },
    // `x` is the distance since the drag began, so it is added to the stored start. Adding it to
    // `left` would count earlier movement twice.
    moved: ({ x }) => moveTo((from.current + x) / width),
  });
  // Without a picked picture nothing is handed on, and the present cover stays.
  const pickCoverFromGallery = () =>
    run(
      () => pickPhoto(gallery),
      (picture) => picture && choice.showPicked(picture),
      { overlay: false },
    );

  return (
    <Row gap={8} padding={[0, 11, 0, 15]}>
      <div ref={element} class="cover-strip" style={{ width, height: windowHeight }}>
        <div class="frames" style={{ top: (windowHeight - frameHeight) / 2, height: frameHeight }}>
          {choice.strip.value.map((frame, at) => (
            <Picture key={at} picture={frame} width={frameWidth} />
          ))}
        </div>
        <div
          class="cover-window"
          role="slider"
          tabIndex={0}
          aria-label={texts.coverMoment}
          aria-valuemin={0}
          aria-valuemax={choice.durationSeconds}
          aria-valuenow={Math.floor(share * choice.durationSeconds)}
          style={{ width: windowWidth, height: windowHeight, transform: `translateX(${left}px)` }}
          onKeyDown={({ key }) => {
            // Steps start from the share and not from the drawn position, so they also work where
            // the window already rests at the end.
            if (key === 'ArrowLeft') moveTo(share - KEY_STEP);
            if (key === 'ArrowRight') moveTo(share + KEY_STEP);
          }}
        >
          <Cover cover={choice.cover} />
        </div>
      </div>
      <IconButton icon="picture" size={30} label={texts.coverFromGallery} onPress={pickCoverFromGallery} />
    </Row>
  );
}

/**
 * Takes the strip's place while a gallery picture is the cover. Closing it brings the strip back
 * as a new component, which takes the window's place from the time kept in `choice`.
 */
function PickedCover({ choice, width }: { choice: CoverChoice; width: number }) {
  return (
    <Box class="picked-cover" width={width} height={width / COVER_RATIO}>
      <Cover cover={choice.cover} />
      <Pressable class="close" label={texts.backToFrames} onPress={() => choice.closePicked()}>
        <Icon name="close" size={10} color="#000" />
      </Pressable>
    </Box>
  );
}

function Cover({ cover }: { cover: ReadonlySignal<Blob | null> }) {
  return cover.value && <Picture picture={cover.value} />;
}

function Picture({ picture, width }: { picture: Blob; width?: number }) {
  const address = useObjectUrl(picture);
  // Remembers which picture failed instead of a mere flag, so that the next picture is tried again
  // without a reset.
  const [unreadable, setUnreadable] = useState<Blob>();
  if (!address || picture === unreadable) return null; // otherwise the browser shows its icon for a broken picture
  return (
    <img src={address} alt="" draggable={false} style={{ width }} onError={() => setUnreadable(picture)} />
  );
}
