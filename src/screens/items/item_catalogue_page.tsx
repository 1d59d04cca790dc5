/*
 * Draws the catalogue as one scrolling page: a carousel of featured items, tiles for the
 * categories, and the start of the grid with all items. The component creates the catalogue and
 * reads its list states while rendering. Tapping an item opens it together with the list it came
 * from, and the links to whole lists hand over the same list objects, so the next page continues
 * with what is loaded here. Until either item list has content, a spinner or an empty state stands
 * in for the whole page.
 */
import { useRef } from 'preact/hooks';
import { type CategoryEntry, ItemGridKind, type LabeledItem } from '#data/posts/labeled_item.ts';
import { Gateway } from '#net/gateway.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { scrollBehavior } from '#ui_kit/frame/reduced_motion.ts';
import { gridColumnsForWidth, scaleByDesignWidth, scaleByShorterSide } from '#ui_kit/frame/screen_metrics.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useFresh } from '#ui_kit/hooks/use_fresh.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { ContentCoverCard } from './item_cards.tsx';
import { ItemCarousel } from './item_carousel.tsx';
import { ItemCatalogue } from './item_catalogue.ts';
import './item_catalogue_page.css';
import { texts } from './texts.ts';
import { useOpenItem, useOpenItemList } from './use_open_item.ts';

/** The items in sections, each with a link to its whole list. */
export function ItemCataloguePage() {
  const gateway = useHolder(Gateway);
  const catalogue = useController(() => new ItemCatalogue(gateway));
  useFresh(catalogue);
  const openItem = useOpenItem();
  const openList = useOpenItemList();
  const page = useRef<HTMLDivElement>(null);
  const scrollTo = (top: number) => page.current?.scrollTo({ top, behavior: scrollBehavior() });
  // The height follows the screen but stops at 256: a scaled value of 300 gives 256, one of 200
  // stays 200.
  const carouselHeight = Math.min(scaleByShorterSide(256), 256);

  const all = catalogue.all.state.value;
  const { items: featured, ...rest } = catalogue.featured.state.value;
  // True until the featured list has either loaded or failed. The page then keeps an empty box of
  // the carousel's height, so that the sections below don't jump when the items arrive. After a
  // failure or an empty answer the box goes away.
  const featuredToCome = !rest.loaded && rest.error === undefined;
  // Takes the list name first and returns the handler for a tap, so the name serves both to find
  // the list and to tell where the item was opened.
  const openFrom = (list: 'all' | 'featured') => (item: LabeledItem) => openItem(item, catalogue[list], list);
  const pickOne = () => {
    // With 5 items and a random value of 0.5 the index is 2. An empty list gives index 0 and thus
    // undefined, which the next check catches.
    const item = all.items[Math.floor(Math.random() * all.items.length)];
    if (item) openItem(item, catalogue.all, 'all');
  };
  const failure = all.error === undefined ? '' : failureText(all.error);
  // False while the first load is still running, so that the empty state doesn't flash up before
  // there is an answer. A failure text takes precedence over the plain one for no items.
  const nothing = (all.loaded || all.error !== undefined) && (
    <EmptyStateView message={failure || texts.noItems} action={() => catalogue.reload()} />
  );
  // One list with items is enough to draw the sections. If only the list of all items is empty,
  // its empty state appears at the bottom, in place of the button that picks an item.
  if (all.items.length === 0 && featured.length === 0) {
    return <div class="item-catalogue empty">{nothing || <Spinner />}</div>;
  }
  const columns = gridColumnsForWidth();
  const gap = scaleByDesignWidth(5);
  // The last grid shows at most two rows: with 3 columns that is the first 6 items. The rest is
  // reached through its link.
  return (
    <div ref={page} class="item-catalogue">
      <header>
        <Pressable class="title" onPress={() => scrollTo(0)}>
          {texts.featured}
        </Pressable>
        <ViewAll onPress={() => openList(ItemGridKind.featured, catalogue.featured)} />
      </header>
      {featured.length > 0 ? (
        <ItemCarousel items={featured} height={carouselHeight} onPress={openFrom('featured')} />
      ) : (
        featuredToCome && <div style={{ height: carouselHeight }} />
      )}
      <header>
        <Pressable class="title" onPress={() => scrollTo(carouselHeight)}>
          {texts.byPlace}
        </Pressable>
      </header>
      <div class="item-categories">
        {catalogue.categories.state.value.items.map((category) => (
          <CategoryTile
            key={category.id}
            category={category}
            onPress={() => openList(ItemGridKind.category, undefined, category.id)}
          />
        ))}
      </div>
      <div class="section">
        <span class="title">{texts.all}</span>
        <span class="badge">{texts.allBadge}</span>
        <ViewAll onPress={() => openList(ItemGridKind.all, catalogue.all)} />
      </div>
      <div
        style={{
          display: 'grid',
          gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
          gap,
          padding: `0 ${gap}px`,
        }}
      >
        {all.items.slice(0, 2 * columns).map((item) => (
          <div key={item.id} style={{ aspectRatio: 0.75 }}>
            <ContentCoverCard item={item} onPress={openFrom('all')} />
          </div>
        ))}
      </div>
      {all.items.length === 0 ? (
        nothing
      ) : (
        <Pressable class="pick-one" onPress={pickOne}>
          {texts.pickOne}
        </Pressable>
      )}
    </div>
  );
}

function ViewAll({ onPress }: { onPress: () => void }) {
  return (
    <Pressable class="view-all" onPress={onPress}>
      {texts.viewAll}
      <Icon name="forward" size={10} color={colors.greyText} />
    </Pressable>
  );
}

/**
 * The second picture is drawn only if the category has one, and the extra class tells the style
 * sheet that there is a face to switch to.
 */
function CategoryTile({ category, onPress }: { category: CategoryEntry; onPress: () => void }) {
  const { name, imageUrl, pressedImageUrl } = category;
  return (
    <Pressable class={pressedImageUrl ? 'item-category switches' : 'item-category'} onPress={onPress}>
      <RemoteImage src={imageUrl} height="100%" fit="cover" />
      {pressedImageUrl && (
        <div class="pressed-face">
          <RemoteImage src={pressedImageUrl} height="100%" fit="cover" />
        </div>
      )}
      <span>{name}</span>
    </Pressable>
  );
}
