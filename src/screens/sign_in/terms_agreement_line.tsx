import { AppConfig } from '#data/app_config.ts';
import { useOpenLink } from '#shared/links/open_link.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Checkbox } from '#ui_kit/controls/switches.tsx';
import { useHolder, useHolderScope } from '#ui_kit/hooks/use_holder.tsx';
import { SignInAgreement } from './sign_in_agreement.ts';
import './terms_agreement_line.css';
import { texts } from './texts.ts';

/** Links to both agreements, with a checkbox unless a button gives the consent. */
export function TermsAgreementLine({ withCheckbox = false }: { withCheckbox?: boolean }) {
  const { accepted } = useHolder(SignInAgreement);
  const holders = useHolderScope();
  const openLink = useOpenLink();
  // Resolved at the first tap: the page can be drawn without the configuration.
  const read = (document: keyof AppConfig['agreements']) =>
    openLink(holders.get(AppConfig).agreements[document]);
  const text = (
    <span>
      {texts.agreementStart}
      <Pressable class="agreement-link" onPress={() => read('terms')}>
        {texts.terms}
      </Pressable>
      {texts.and}
      <Pressable class="agreement-link" onPress={() => read('privacy')}>
        {texts.privacy}
      </Pressable>
    </span>
  );
  if (!withCheckbox) return <div class="agreement alone">{text}</div>;
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the box is a button, and a tap on the text presses it
    <label class="agreement">
      <Checkbox
        label={texts.agreement}
        on={accepted.value}
        onChange={(on) => {
          accepted.value = on;
        }}
      />
      {text}
    </label>
  );
}
