import { effect } from '@preact/signals-core';
import { useEffect } from 'preact/hooks';
import { AppUpdates } from '#account/app_updates.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { showUpdateNotice } from '#screens/settings/update_notice_view.tsx';
import { ExternalLinks } from '#shared/links/external_links.tsx';
import { Navigation } from '#shared/navigation/navigation.ts';
import { SessionConfigStore } from '#telemetry/session_config_store.ts';
import { useHolderScope } from '#ui_kit/hooks/use_holder.tsx';
import type { Layer } from '#ui_kit/layers/layer_stack.ts';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { BannerPopupView } from './banner_popup_view.tsx';
import { type HomePopup, HomePopupQueue } from './home_popup_queue.ts';
import { queueUpdatePopup, queueUserNoticePopup } from './home_popup_sources.ts';
import { LinkNoticeDialog } from './link_notice_dialog.tsx';
import { texts } from './texts.ts';

/**
 * Shows the popups of the home page one at a time, and requests those of the application's start. They wait
 * while anything lies over the home page, so that no popup interrupts a room or a call, or covers a sheet that the
 * person has just opened.
 */
export function PromptDialogPresenter() {
  const holders = useHolderScope();
  const home = useLayer();
  useEffect(() => {
    const queue: HomePopupQueue = holders.get(HomePopupQueue);
    const { layers } = holders.get(Navigation);
    const external = holders.get(ExternalLinks);

    const show = (popup: HomePopup): Layer => {
      switch (popup.kind) {
        case 'appUpdate':
          return showUpdateNotice(layers, external, popup.info, { unasked: true });
        case 'userNotice':
          return layers.open(
            'dialog',
            (layer) => <BannerPopupView notice={popup.notice} close={() => layer.close()} />,
            { label: popup.notice.title, unasked: true },
          );
        case 'linkNotice':
          return layers.open(
            'dialog',
            (layer) => <LinkNoticeDialog link={popup.link} close={() => layer.close()} />,
            { label: texts.noticeText, unasked: true },
          );
      }
    };

    const [launches, currentUser] = [holders.get(SessionConfigStore), holders.get(CurrentUserStore)];
    void queueUpdatePopup(queue, holders.get(AppUpdates));
    void queueUserNoticePopup(queue, launches, currentUser);
    return effect(() => {
      const popup = queue.current.value;
      if (!popup || !home.open) return; // signing out closes everything
      let dialog: Layer | undefined;
      const stopWaiting = effect(() => {
        if (dialog || !home.clear.value) return; // an open popup stays, below a page that opens later
        dialog = show(popup);
        void dialog.result.then(() => queue.close(popup));
      });
      return () => {
        stopWaiting();
        dialog?.close();
      };
    });
  }, [holders, home]);
  return null;
}
