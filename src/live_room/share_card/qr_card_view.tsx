/*
 * Shows the invitation card as a canvas, with a button to share or save it and one to close. A
 * `ShareCard` loads the content; `useDrawnCard` repaints the canvas whenever that content changes.
 * Once the card is complete, `useHandOverOnce` hands it over by itself after a short wait, along
 * the same path as the button. What is shared is a JPEG of the canvas as it stands at that moment.
 */
import { useSignalEffect } from '@preact/signals';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { Scope } from '#core/scope.ts';
import { Platform } from '#platform/platform.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Column, Gap, Spacer } from '#ui_kit/frame/layout.tsx';
import { computeDialogWidth } from '#ui_kit/frame/screen_metrics.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { figureFont } from '#ui_kit/text/figures.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { drawCard } from './draw_card.ts';
import { ShareCard } from './share_card.ts';
import { shareCardTexts as texts } from './texts.ts';

/** The complete card is visible for this long before the share sheet opens. */
const SEEN_MS = 500;

/** The dialog keeps 24 px free below the close button. The home indicator may need more. */
const BELOW = 'max(0px, var(--inset-bottom, 0px) - 24px)';

interface QrCardViewProps {
  /**
   * Becomes the card's background; on null or failure `ShareCard` falls back to the cover.
   */
  snapshot: Promise<Blob | null>;
  onClose: () => void;
}

/** A card that invites people to the room, to share in other applications. */
export function QrCardView({ snapshot, onClose }: QrCardViewProps) {
  const { http, share, cameraRoll } = useHolder(Platform);
  const room = useHolder(RoomStateHolder);
  const telemetry = useHolder(Telemetry);
  const card = useController(() => new ShareCard({ room, snapshot, http, share, cameraRoll, telemetry }));
  const canvas = useRef<HTMLCanvasElement>(null);
  const layers = useLayers();
  const run = useRunAction();
  const handOver = () =>
    void run(
      async () => card.captureAndShareCard(await takePicture(canvas.current)),
      () => share.available || layers.toast(texts.saved),
    );
  useDrawnCard(canvas, card);
  // `share.ready` is asked when the wait is over, not when the card is shown; if it is false then,
  // nothing happens and the button remains.
  useHandOverOnce(card, () => share.ready && handOver());
  const side = computeDialogWidth();
  return (
    <Column align="center" height="100%" width="100%" style={{ paddingBottom: BELOW }}>
      <Gap size={32} />
      <canvas
        ref={canvas}
        role="img"
        aria-label={texts.card}
        style={{ flex: 'none', width: side, height: side, borderRadius: 12 }}
      />
      <Spacer />
      <Text size="body" weight={500} color={colors.greyText}>
        {texts.hint}
      </Text>
      <Gap size={10} />
      <PrimaryButton label={share.available ? texts.share : texts.save} onPress={handOver} />
      <Gap size={20} />
      <Pressable
        label={texts.close}
        onPress={onClose}
        style={{
          display: 'grid',
          placeItems: 'center',
          flex: 'none',
          width: 48,
          height: 48,
          border: `2px solid ${colors.lightText}`,
          borderRadius: 24,
        }}
      >
        <Icon name="close" size={20} />
      </Pressable>
    </Column>
  );
}

function useDrawnCard(canvas: { current: HTMLCanvasElement | null }, card: ShareCard): void {
  const draw = () => {
    const element = canvas.current;
    // The ratio is the number of canvas pixels for each CSS pixel; `|| 1` avoids dividing by zero
    // while the element has no width.
    if (element) drawCard(element, card.content.peek(), element.width / (element.clientWidth || 1));
  };
  useLayoutEffect(() => {
    const element = canvas.current as HTMLCanvasElement;
    // At least two pixels for each CSS pixel, so the shared picture stays sharp on simple screens:
    // 300 CSS pixels give 600 at a ratio of 1 and 900 at 3. Setting the size also clears the
    // canvas, so it has to come before drawing.
    element.width = element.height = Math.round(element.clientWidth * Math.max(2, devicePixelRatio));
    draw();
    void document.fonts.load(`600 14px ${figureFont}`).then(draw); // a canvas does not redraw when its fonts have loaded
  }, []);
  useSignalEffect(() => {
    // This read subscribes the effect to the content; `draw` itself peeks and would not.
    void card.content.value;
    draw();
  });
}

/**
 * Opens the share sheet once the card is complete. If the browser no longer allows it by then, the button is
 * there.
 */
function useHandOverOnce(card: ShareCard, handOver: () => void): void {
  const latest = useRef(handOver);
  // Updated on each render, so the delayed call uses the newest callback although the effect below
  // runs once for a card.
  latest.current = handOver;
  useLayoutEffect(() => {
    const scope = new Scope();
    let done = false;
    scope.own(
      card.complete.subscribe((complete) => {
        // `complete` follows signals and may turn false and true again; `done` keeps the sheet
        // from opening a second time.
        if (!complete || done) return;
        done = true;
        scope.after(SEEN_MS, () => latest.current());
      }),
    );
    return () => scope.release();
  }, [card]);
}

function takePicture(canvas: HTMLCanvasElement | null): Promise<Blob | null> {
  return new Promise((resolve) => {
    // `toBlob` gives null when it cannot make a picture. That and a missing canvas both end as
    // null, which `captureAndShareCard` turns into an error for the person.
    if (canvas) canvas.toBlob(resolve, 'image/jpeg', 1);
    else resolve(null);
  });
}
