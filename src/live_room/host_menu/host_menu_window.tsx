/*
 * Shows the host's menu as a small window that folds, unfolds and can be dragged, and sends a wish
 * when an entry is pressed. What is shown, whether it is folded and where it floats live in
 * HostMenu, so they outlast the component. Pictures and gift names come from the material
 * catalogue, and the menu works without them until that has loaded. The placing hook turns a drag
 * into a stored handle position, and after each render derives the box's position from it.
 */
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import type { ValueHolder } from '#core/value_holder.ts';
import type { ConfigListBundle } from '#data/config_list_bundle.ts';
import { giftSources } from '#gifts/wire.ts';
import { type Point, useDrag } from '#ui_kit/controls/follow_drag.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { useOpenGifts } from '../page/open_gifts.ts';
import { clampOverlayPosition } from './floating_place.ts';
import { HostMenu } from './host_menu.ts';
import { type MenuEntry, MenuEntryKind } from './menu_page.ts';
import './host_menu_window.css';
import { texts } from './texts.ts';

/**
 * The window is a separate component so that its refs, drag and size observer exist only while the
 * menu is visible.
 */
export function HostMenuWindow() {
  return useHolder(HostMenu).visible.value ? <MenuWindow /> : null;
}

/** The host's menu, in a small window that can be dragged. */
function MenuWindow() {
  const { page, folded, place } = useHolder(HostMenu);
  const { entries, wide, pictureName } = page.value;
  const pictures = useHolder(MaterialCatalogStore).catalogue.value?.namedPictures;
  // Undefined while the catalogue is missing or has no picture of that name. The star is then
  // shown instead.
  const picture = pictures?.find(({ name }) => name === pictureName)?.url;
  const { area, box, handle, dragging } = useFloatingPlace(place);
  const moved = place.value && 'moved';
  const look = ['host-menu', moved, wide && 'wide', folded.value && 'folded', dragging && 'dragging'];
  return (
    <>
      <div ref={area} class="host-menu-area" />
      <div ref={box} class={look.filter(Boolean).join(' ')}>
        <div ref={handle} class="handle">
          <Pressable
            label={texts.menu}
            pressed={!folded.value}
            onPress={() => {
              folded.value = !folded.value;
            }}
          >
            <RemoteImage src={picture} width={36} height={36} fit="contain" instead={<TwinklingStar />} />
          </Pressable>
        </div>
        <div class="entries" inert={folded.value}>
          <div
            style={wide ? undefined : { gridTemplateRows: `repeat(${Math.ceil(entries.length / 2)}, auto)` }}
          >
            {entries.map((entry, at) => (
              <MenuChip key={at} entry={entry} />
            ))}
          </div>
        </div>
      </div>
    </>
  );
}

/** The menu's icon when it has no picture. It stands still while the menu is open. */
function TwinklingStar() {
  return (
    <span class="twinkling">
      <Icon name="star" size={24} filled color={colors.gold} />
    </span>
  );
}

/**
 * One entry of the menu. Pressing it asks for the wish, and for a gift entry with a usable id also
 * opens the gift panel with that gift chosen.
 */
function MenuChip({ entry }: { entry: MenuEntry }) {
  const openGifts = useOpenGifts(giftSources.hostMenu);
  const menu = useHolder(HostMenu);
  const { catalogue } = useHolder(MaterialCatalogStore);
  const layers = useLayers();
  const run = useRunAction();
  // Before the catalogue is there, a gift entry has no gift name, and the wish falls back to the
  // wording without a gift.
  const { iconUrl, giftName } = catalogue.value ? find(entry, catalogue.value) : {};
  const forGift = entry.kind === MenuEntryKind.gift;
  const ask = () => {
    // An id that is null, zero or negative names no gift to choose, so the panel stays closed and
    // only the wish is sent.
    if (forGift && entry.id !== null && entry.id > 0) openGifts(entry.id);
    const said = (sent: boolean) => {
      // A refused wish is explained only for entries that are not for a gift. For a gift it passes
      // silently.
      if (!sent && !forGift) layers.toast(texts.saidAlready);
    };
    void run(() => menu.ask(entry, giftName), said, { overlay: false });
  };
  return (
    <Pressable class={forGift ? 'for-gift' : undefined} commits onPress={ask}>
      {iconUrl && <RemoteImage src={iconUrl} width={20} height={20} fit="contain" instead="" />}
      <span>{entry.name}</span>
      {forGift && <small>{texts.forGift}</small>}
    </Pressable>
  );
}

/**
 * Looks the id up in the list that the entry's kind points to, as the same number can occur in
 * both. An id that is not found leaves the fields undefined.
 */
function find({ id, kind }: MenuEntry, { gifts, materials }: ConfigListBundle) {
  if (kind === MenuEntryKind.material) return { iconUrl: materials.find((one) => one.id === id)?.url };
  const gift = gifts.find((one) => one.id === id);
  return { iconUrl: gift?.pictureUrl, giftName: gift?.name };
}

/**
 * Places the window where its style sheet says, until the person drags it by its handle. The handle then stays
 * where they left it, and the unfolded part stays inside the area, also when the area changes its size.
 */
function useFloatingPlace(place: ValueHolder<Point | null>) {
  const area = useRef<HTMLDivElement>(null);
  const box = useRef<HTMLDivElement>(null);
  const handle = useRef<HTMLDivElement>(null);
  const moved = place.value;
  const [dragging, drag] = useState(false);
  // The count itself is not read. Changing it forces a render, and with it the placing effect
  // below.
  const [, placeAgain] = useState(0);
  // Limits a point to where the given part fits into the area. Points are relative to the area's
  // left upper corner, hence the zeros. It reads the refs, so it may run only once the elements
  // are mounted.
  const keepWithin = (to: Point, part: HTMLElement) => {
    const { clientWidth: right, clientHeight: bottom } = area.current as HTMLElement;
    const size = { width: part.offsetWidth, height: part.offsetHeight };
    return clampOverlayPosition(to, { left: 0, top: 0, right, bottom }, size);
  };
  const from = useRef<Point>({ x: 0, y: 0 });
  useDrag(handle, {
    begun() {
      // The start is where the handle stands on the screen, less the area's own offset. This also
      // works for the first drag, when the style sheet has placed the window and no position is
      // stored yet.
      const [around, held] = [area, handle].map(({ current }) => current!.getBoundingClientRect());
      from.current = { x: held!.left - around!.left, y: held!.top - around!.top };
      drag(true);
    },
    moved({ x, y }) {
      // Only the handle's size limits the drag, not that of the whole box. So an unfolded menu can
      // still be dragged by its handle to the area's very edge.
      place.value = keepWithin(
        { x: from.current.x + x, y: from.current.y + y },
        handle.current as HTMLElement,
      );
    },
    ended: () => drag(false),
  });
  useLayoutEffect(() => {
    const sizes = new ResizeObserver(() => placeAgain((times) => times + 1));
    sizes.observe(area.current as HTMLElement);
    return () => sizes.disconnect();
  }, []);
  // Has no dependency list on purpose: folding, dragging and resizing all change the result, and
  // each of them renders. As a layout effect it runs before the browser paints, so the box is not
  // seen in a wrong place.
  useLayoutEffect(() => {
    if (!moved) return;
    const [floating, held] = [box.current as HTMLElement, handle.current as HTMLElement];
    // Limited again because the area may have shrunk since the drag. The stored place is left as
    // it is, so the handle returns to it when the area grows back.
    const handleAt = keepWithin(moved, held);
    const { x, y } = keepWithin(handleAt, floating);
    Object.assign(floating.style, { left: `${x}px`, top: `${y}px` });
    // The margin makes up for what the box was moved. In an area 400 wide, a handle 50 wide at 350
    // and a box 200 wide put the box at 200. The margin of 150 then keeps the handle at 350.
    held.style.marginLeft = `${handleAt.x - x}px`;
  });
  return { area, box, handle, dragging };
}
