/*
 * Opens a dialog that tells whether a newer version exists and offers to fetch it.
 * showUpdateNotice decides once, from the info and the accepted links, whether the dialog may be
 * dismissed. That one decision controls the back action, the touch default and the presence of the
 * dismiss button. The view then builds its buttons from the info and the optional close function,
 * and opens the download address through ExternalLinks.
 */
import type { AppUpdateInfo } from '#account/app_updates.ts';
import { fillText } from '#core/text_table.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import { ExternalLinks } from '#shared/links/external_links.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Center, Column, Row } from '#ui_kit/frame/layout.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import type { LayerOptions } from '#ui_kit/layers/layer_options.ts';
import type { Layer, LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { LanternArt } from '#ui_kit/pictures/illustration.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { texts } from './texts.ts';

/**
 * Announces the latest version. A mandatory update cannot be dismissed, unless there is no address to
 * download it from.
 */
export function showUpdateNotice(
  layers: LayerStack,
  external: Pick<ExternalLinks, 'accepts'>,
  info: AppUpdateInfo,
  options?: LayerOptions,
): Layer {
  // False only if the version is newer, forced and has an address that can be opened. Without the
  // last condition, a forced update with a useless address would lock the person in a dialog with
  // no way on.
  const closes = !(info.newer && info.forced && external.accepts(info.url));
  // The order of the keys matters: options may replace closesByTouch, but closesByBack and label
  // come later and win. An undefined close function removes the dismiss button from the view.
  return layers.open(
    'dialog',
    (layer) => <UpdateNoticeView info={info} close={closes ? () => layer.close() : undefined} />,
    { closesByTouch: closes, ...options, closesByBack: closes, label: titleOf(info) },
  );
}

/**
 * Serves as both the label of the dialog and its heading, so the two agree. The text for the
 * newest version has no placeholder and ignores the version.
 */
const titleOf = ({ newer, version }: AppUpdateInfo) =>
  fillText(newer ? texts.newVersion : texts.newestVersion, { version });

/**
 * Zero, one or two buttons can result in principle, but showUpdateNotice passes close whenever the
 * version is not newer, so at least one is there.
 */
function UpdateNoticeView({ info, close }: { info: AppUpdateInfo; close?: () => void }) {
  const external = useHolder(ExternalLinks);
  const layers = useLayers();
  const run = useRunAction();
  const update = () =>
    run(
      async () => {
        const address = tryParseUri(info.url);
        // An address that cannot be parsed ends the action with this message, before any link is
        // opened.
        if (!address) throw new Error(texts.noUpdateLink);
        await external.openLinkExternally(address, layers);
      },
      undefined,
      { overlay: false },
    );
  // The minimum heights of 0 let the lower columns shrink below their content. On a low screen the
  // notes therefore scroll, while the picture keeps its 190 pixels and the buttons stay visible.
  // The pre-line style keeps the line breaks of the notes.
  return (
    <Column width={304} radius={10} clip style={{ maxHeight: '100%' }}>
      <Center
        height={190}
        style={{ flex: 'none', background: 'linear-gradient(160deg, #5b2350, #241b33 85%)' }}
      >
        <div style={{ transform: 'scale(1.5)' }}>
          <LanternArt />
        </div>
      </Center>
      <Column background="#fff" style={{ minHeight: 0 }}>
        <Column gap={10} padding={[20, 25, 0, 25]} style={{ minHeight: 0, overflowY: 'auto' }}>
          <Text as="h2" size="large" weight={600} color="#333">
            {titleOf(info)}
          </Text>
          {info.notes && (
            <Text size="body" weight={500} color="#666" lineHeight={1.6} style={{ whiteSpace: 'pre-line' }}>
              {info.notes}
            </Text>
          )}
        </Column>
        <Row gap={20} padding={[32, 25, 30, 25]}>
          {close && <NoticeButton label={info.newer ? texts.later : texts.understood} onPress={close} />}
          {info.newer && <NoticeButton accent label={texts.update} onPress={update} />}
        </Row>
      </Column>
    </Column>
  );
}

interface NoticeButtonProps {
  label: string;
  onPress: () => void;
  accent?: boolean;
}

/**
 * The zero flex basis gives buttons equal widths whatever their labels. In the notice, 304 less 50
 * of padding and a gap of 20 leaves about 117 pixels for each of two, and a single one takes all
 * 254.
 */
function NoticeButton({ label, onPress, accent }: NoticeButtonProps) {
  return (
    <Pressable
      onPress={onPress}
      style={{
        flex: '1 1 0%',
        height: 40,
        borderRadius: 20,
        textAlign: 'center',
        ...(accent ? { background: colors.accent } : { border: `0.5px solid ${colors.greyText}` }),
      }}
    >
      <Text
        size={accent ? 'large' : 'medium'}
        weight={accent ? 600 : 400}
        color={accent ? colors.lightText : '#666'}
      >
        {label}
      </Text>
    </Pressable>
  );
}
