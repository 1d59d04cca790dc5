import { useEffect } from 'preact/hooks';
import { AccountStateStore } from '#account/account_state_store.ts';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { Center } from '#ui_kit/frame/layout.tsx';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder, useOptionalHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useBack, useLayers } from '#ui_kit/layers/use_layers.ts';
import { texts as kitTexts } from '#ui_kit/texts.ts';
import { ExternalLinks } from '../links/external_links.tsx';
import { LinkOpener } from '../links/open_link.ts';
import { texts } from '../texts.ts';
import { WebPage, type WebPageConfig } from './web_page.ts';
import { WebPageServices } from './web_page_services.ts';
import './web_page_view.css';

/**
 * Creates the page for a `WebPageView`. By default its links go through `openLink`, the service's own pages may get
 * the session, and the profile and balance are reloaded when such a page changes them.
 */
export function useWebPage(config: Omit<WebPageConfig, 'onLink'> & Partial<WebPageConfig>): WebPage {
  const services = useHolder(WebPageServices);
  const { open } = useHolder(LinkOpener);
  const onChanged = useAccountReload();
  const usual = { onLink: open, onChanged, givesToken: true };
  return useController(() => new WebPage({ ...usual, ...config }, services));
}

/** Returns a function that reloads the profile and the balance. It does nothing before the sign-in. */
function useAccountReload(): () => void {
  const account = useOptionalHolder(AccountStateStore);
  const wallet = useOptionalHolder(WalletStore);
  // Pages may spend coins, and change memberships and decorations, without reporting it.
  useEffect(() => {
    wallet?.markStale();
    return () => {
      wallet?.markStale();
      account?.markStale();
      void account?.refreshAccountFlag();
    };
  }, [wallet, account]);
  return () => {
    account?.refreshCurrentUser().catch(() => {}); // the next start loads it again
    void wallet?.reloadAndNotify();
  };
}

/**
 * The sandbox rights of a page: it may run scripts, use its own storage, and open other pages in the phone's
 * browser. It cannot leave its frame, and its own origin keeps it out of the application.
 */
const FRAME_RIGHTS =
  'allow-scripts allow-same-origin allow-forms allow-popups allow-popups-to-escape-sandbox';

/** Shows a web page that fills its area, with a loading bar. */
export function WebPageView({ page }: { page: WebPage }) {
  const problem = page.problem.value;
  const back = async () => (await page.stepBack()) || page.close();
  useBack(page.answers.value && !problem ? back : undefined);
  if (problem) return <ProblemView page={page} refused={problem === 'refused'} />;
  return (
    <div class="web-page">
      <iframe
        key={page.attempt.value}
        ref={page.attach}
        title={texts.webPage}
        sandbox={FRAME_RIGHTS}
        src={page.address.href}
        onLoad={page.loaded}
      />
      <LoadingBar page={page} />
    </div>
  );
}

function LoadingBar({ page }: { page: WebPage }) {
  const progress = page.progress.value;
  const done = progress === 100;
  return (
    <div
      class={done ? 'web-page-bar done' : 'web-page-bar'}
      role="progressbar"
      aria-label={kitTexts.loading}
      aria-valuenow={progress}
      aria-hidden={done}
    >
      <div style={{ width: `${progress}%` }} />
    </div>
  );
}

function ProblemView({ page, refused }: { page: WebPage; refused: boolean }) {
  const external = useHolder(ExternalLinks);
  const layers = useLayers();
  return (
    <Center height="100%" padding={[0, 20]}>
      {refused ? (
        <EmptyStateView
          message={texts.pageRefusesFrames}
          buttonLabel={texts.openInBrowser}
          action={() => external.openLinkExternally(page.address, layers)}
        />
      ) : (
        <EmptyStateView message={texts.pageUnreachable} action={() => page.retry()} />
      )}
    </Center>
  );
}
