import { useSignal } from '@preact/signals';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import { useOpenLink } from '#shared/links/open_link.ts';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Checkbox } from '#ui_kit/controls/switches.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import './agreement_confirm_block.css';
import { texts } from './texts.ts';

interface AgreementConfirmBlockProps {
  /** Hides the link to the agreement. */
  plainConsent?: boolean;
  onConfirm: () => void;
}

/** A button that works only while its checkbox is ticked. The checkbox is empty at first each time. */
export function AgreementConfirmBlock({ plainConsent = false, onConfirm }: AgreementConfirmBlockProps) {
  const consent = useSignal(false);
  const { profile } = useHolder(CurrentUserStore);
  const layers = useLayers();
  const openLink = useOpenLink();
  const openAgreementLink = () => {
    const url = profile.peek()?.accountTermsUrl ?? '';
    if (tryParseUri(url) && openLink(url)) return;
    consent.value = false;
    layers.toast(texts.termsFailed);
  };
  return (
    <div class="agreement-confirm">
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the box is a button, and a tap on the line presses it */}
      <label>
        <Checkbox
          label={plainConsent ? texts.consentFull : texts.consentStart + texts.accountTerms}
          on={consent.value}
          onChange={(on) => {
            consent.value = on;
          }}
        />
        <span>
          {plainConsent ? texts.consentFull : texts.consentStart}
          {!plainConsent && <Pressable onPress={openAgreementLink}>{texts.accountTerms}</Pressable>}
        </span>
      </label>
      <PrimaryButton width="100%" label={texts.confirm} enabled={consent.value} onPress={onConfirm} />
    </div>
  );
}
