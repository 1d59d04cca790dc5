import { useEffect } from 'preact/hooks';
import { AccountStateStore } from '#account/account_state_store.ts';
import { WalletStore } from '#account/wallet_store.ts';
import { EmptyStateView } from '../empty_state_view.tsx';
import { ExternalLinks } from '../external_links.tsx';
import { useBack, useLayer, useLayers } from '../layers/use_layers.ts';
import { Center } from '../layout.tsx';
import { LinkOpener } from '../open_link.ts';
import { texts } from '../texts.ts';
import { useController } from '../use_controller.ts';
import { useHolder, useOptionalHolder } from '../use_holder.tsx';
import { WebPage, type WebPageConfig } from './web_page.ts';
import { WebPageServices } from './web_page_services.ts';
import './web_page_view.css';

/**
 * The page that a `WebPageView` shows. Where nothing else is said, its links go through `openLink`, own pages get
 * the session, and what they change of the person's things is loaded again.
 */
export function useWebPage(config: Omit<WebPageConfig, 'onLink'> & Partial<WebPageConfig>): WebPage {
  const services = useHolder(WebPageServices);
  const { open } = useHolder(LinkOpener);
  const onChanged = useOwnThings();
  const usual = { onLink: open, onChanged, givesToken: true };
  return useController(() => new WebPage({ ...usual, ...config }, services));
}

/** Gives what loads them again. There are none before the sign-in, where the terms are read. */
function useOwnThings(): () => void {
  const account = useOptionalHolder(AccountStateStore);
  const wallet = useOptionalHolder(WalletStore);
  // Pages of others may cost coins, and tell nothing of it.
  useEffect(() => {
    wallet?.markStale();
    return () => wallet?.markStale();
  }, [wallet]);
  return () => {
    account?.refreshCurrentUser().catch(() => {}); // the next start shows it too
    void wallet?.reloadAndNotify();
  };
}

/**
 * What a frame may do: everything that a page does by itself, and open others in the phone's browser. It
 * stays in its frame and, being of another origin, out of the application.
 */
const FRAME_RIGHTS =
  'allow-scripts allow-same-origin allow-forms allow-popups allow-popups-to-escape-sandbox';

/** A web page that fills its place, with a bar while it loads. */
export function WebPageView({ page }: { page: WebPage }) {
  const problem = page.problem.value;
  const layer = useLayer();
  const back = async () => (await page.stepBack()) || layer.close();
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
      aria-label={texts.loading}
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
