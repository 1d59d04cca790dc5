import { useEffect, useState } from 'preact/hooks';
import { Platform } from '#platform/platform.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { AnswerButton } from '#ui_kit/feedback/confirm_dialog.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Center, Gap, Row } from '#ui_kit/frame/layout.tsx';
import { computeDialogWidth } from '#ui_kit/frame/screen_metrics.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { texts } from '../texts.ts';
import { RiskNotice } from './risk_notice.tsx';

interface LinkQrDialogProps {
  link: URL;
  /** Called when the person has copied the link or closes the dialog. */
  onClose: () => void;
  /** Called when the person taps the code, to open the link on this device. */
  onOpen: () => void;
}

/** Shows a link as a QR code for another device, with a button to copy it. */
export function LinkQrDialog({ link, onClose, onOpen }: LinkQrDialogProps) {
  const { clipboard } = useHolder(Platform);
  const run = useRunAction();
  const copyLinkAndClose = () => run(() => clipboard.write(link.href), onClose, { overlay: false });
  return (
    <Center
      width={computeDialogWidth()}
      padding={[20, 20, 30, 20]}
      background={colors.background}
      radius={12}
      style={{ maxHeight: '100%', overflowY: 'auto' }}
    >
      <Text size="large" weight={500} color={colors.lightText} align="center">
        {texts.linkStayed}
      </Text>
      <RiskNotice size="small" />
      <Gap size={10} />
      <Pressable
        label={texts.openLink}
        commits
        onPress={onOpen}
        style={{ width: '100%', aspectRatio: 1, padding: 10 }}
      >
        <QrCode text={link.href} />
      </Pressable>
      <Gap size={10} />
      <Row gap={20} height={45} width="100%" align="stretch">
        <AnswerButton label={texts.close} onTap={onClose} />
        <AnswerButton label={texts.copyLink} onTap={copyLinkAndClose} accent shares={2} />
      </Row>
    </Center>
  );
}

/** The QR code, light on dark like the card around it. */
function QrCode({ text }: { text: string }) {
  const [code, setCode] = useState({ size: 1, squares: '' });
  useEffect(() => {
    void drawSquares(text).then(setCode);
  }, [text]);
  return (
    <svg
      viewBox={`0 0 ${code.size} ${code.size}`}
      width="100%"
      shape-rendering="crispEdges"
      aria-hidden="true"
      style={{ display: 'block' }}
    >
      <path d={code.squares} fill="#e9e7ef" />
    </svg>
  );
}

async function drawSquares(text: string) {
  const { create } = await import('qrcode'); // loaded on demand, because it is rarely needed
  const { modules } = create(text, { errorCorrectionLevel: 'L' });
  const { size } = modules;
  const places = Array.from({ length: size * size }, (_, at) => [Math.floor(at / size), at % size] as const);
  const dark = places.filter(([row, column]) => modules.get(row, column));
  return { size, squares: dark.map(([row, column]) => `M${column} ${row}h1v1h-1z`).join('') };
}
