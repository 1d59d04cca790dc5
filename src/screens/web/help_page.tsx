/*
 * Shows the help page in two stages. `HelpPage` gathers the stores for a `HelpAddressFinder` and
 * renders by the kind of its target: a spinner, a failure text that closes the layer when pressed,
 * or the body. `HelpBody` is a component of its own, so the web page hook runs only once there is
 * an address.
 */
import { useEffect, useState } from 'preact/hooks';
import { AccountStateStore } from '#account/account_state_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { WebPageServices } from '#shared/web_page/web_page_services.ts';
import { useWebPage, WebPageView } from '#shared/web_page/web_page_view.tsx';
import { SessionConfigStore } from '#telemetry/session_config_store.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { Center, Positioned, Stack } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { HelpAddressFinder } from './help_address.ts';
import { texts } from './texts.ts';

/**
 * Counted from the moment the spinner over the web page appears, not from the start of the search
 * for the address.
 */
const SPINNER_MS = 10_000;

export function HelpPage({ subject }: { subject?: string }) {
  const settings = useHolder(CurrentUserStore);
  const account = useHolder(AccountStateStore);
  const services = useHolder(WebPageServices);
  const client = useHolder(SessionConfigStore);
  const finder = useController(() => new HelpAddressFinder({ settings, account, services, client, subject }));
  const layer = useLayer();
  // Reading `value` while rendering subscribes the component, so it renders again when the finder
  // leaves `preparing`.
  const target = finder.target.value;
  if (target.kind === 'ready') return <HelpBody address={target.address} />;
  return (
    <PageFrame title={texts.help} scrolls={false}>
      {target.kind === 'preparing' && (
        <Center height="100%">
          <Spinner />
        </Center>
      )}
      {target.kind === 'failed' && (
        <Center height="100%">
          <Pressable onPress={() => layer.close()}>
            <Text size="large" color={colors.nameText}>
              {texts.helpFailed}
            </Text>
          </Pressable>
        </Center>
      )}
    </PageFrame>
  );
}

/** The web page is transparent until it paints, so the spinner below it shows. It may link to other pages. */
function HelpBody({ address }: { address: URL }) {
  const layer = useLayer();
  // No token: the address already names the person.
  const page = useWebPage({ address, givesToken: false, onClose: () => layer.close() });
  // `||` instead of `??`, so that an empty title also falls back to the fixed one until the page
  // has its own.
  return (
    <PageFrame title={page.title.value || texts.help} scrolls={false}>
      <Stack height="100%">
        {page.progress.value < 100 && (
          <Positioned fill>
            <Center height="100%">
              <BriefSpinner />
            </Center>
          </Positioned>
        )}
        <WebPageView page={page} />
      </Stack>
    </PageFrame>
  );
}

/** Hides after a while, because a page that slow may never come. */
function BriefSpinner() {
  // Starts anew with each mount: if the progress falls below 100 again, the spinner gets another
  // ten seconds.
  const [shown, setShown] = useState(true);
  // The empty list starts the timer once per mount. Without it each render would begin the ten
  // seconds again.
  useEffect(() => {
    const timer = setTimeout(() => setShown(false), SPINNER_MS);
    // The progress can reach 100 and remove the spinner before the timer fires.
    return () => clearTimeout(timer);
  }, []);
  return shown ? <Spinner /> : null;
}
