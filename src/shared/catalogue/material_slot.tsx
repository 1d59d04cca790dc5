/*
 * Shows a catalogue entry, a picture or a movie, as the header of a card, with a replacement while
 * it is late or cannot be shown. `SlotMaterial` looks up the id and keeps the state by which
 * `MaterialSlot` renders. A picture reports its arrival through the view's `onLoad`, a movie once
 * the store has delivered it. The movie starts when it has arrived and the card has entered,
 * whichever comes last.
 */
import type { ComponentChildren } from 'preact';
import { useEffect } from 'preact/hooks';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { MaterialEntry } from '#data/config_list_bundle.ts';
import { AnimationMovieView } from '#ui_kit/animation/animation_movie_view.tsx';
import { MovieController } from '#ui_kit/animation/movie_controller.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { MaterialStore } from './material_store.ts';

/** After this time `instead` is shown until the material has loaded. */
const PATIENCE_MS = 300;
/**
 * A width of 345 gives a height of 155, and 690 gives 310.
 */
const HEIGHT_TO_WIDTH = 155 / 345;

interface MaterialSlotProps {
  /** The id of a picture or movie in the catalogue's materials. */
  entryId: number;
  width: number;
  /** Whether the card's opening animation has ended. The movie starts then. */
  entered: boolean;
  instead?: ComponentChildren;
}

/** A picture or movie from the catalogue, as the header of a card. */
export function MaterialSlot({ entryId, width, entered, instead }: MaterialSlotProps) {
  const catalogue = useHolder(MaterialCatalogStore);
  const movies = useHolder(MaterialStore);
  const material = useController(() => new SlotMaterial(catalogue, movies, entryId), [entryId]);
  // Writes `entered` even before the content has arrived, because `contentReady` reads it later.
  // If the content is already shown, `contentReady` has passed without starting the movie, so it
  // is started here.
  useEffect(() => {
    material.entered.value = entered;
    if (entered && material.state.peek() === 'shown') material.player.resetControllerToZero();
  }, [material, entered]);
  const size = { width, height: width * HEIGHT_TO_WIDTH };
  // Null for a movie, but also until the catalogue has answered, so even a picture's slot begins
  // with the movie view.
  const pictureUrl = material.pictureUrl.value;
  return (
    <div style={{ position: 'relative', flex: 'none', ...size }}>
      {material.state.value === 'missing' && instead}
      <div style={{ position: 'absolute', inset: 0 }}>
        {pictureUrl ? (
          <RemoteImage
            src={pictureUrl}
            height="100%"
            instead=""
            eager
            onLoad={() => material.contentReady()}
          />
        ) : (
          <AnimationMovieView controller={material.player} fit="cover" />
        )}
      </div>
    </div>
  );
}

export function isMaterialEntryShowable({ id, url, kind }: MaterialEntry): boolean {
  // Cuts at the first question mark, so `b.svga?v=.png` is judged as `b.svga`.
  const [file = ''] = url.toLowerCase().split('?', 1);
  if (id <= 0) return false;
  // Kind 1 is a picture and kind 2 a movie. An extension that does not fit the kind is refused, as
  // is any other kind.
  return kind === 1 ? /\.(png|webp|jpg)$/.test(file) : kind === 2 && file.endsWith('.svga');
}

export class SlotMaterial {
  private readonly scope = new Scope();
  /**
   * Made without `autoPlay`, since the movie has to wait for the card.
   */
  readonly player = this.scope.own(new MovieController());
  readonly state = this.scope.own(new ValueHolder<'waiting' | 'shown' | 'missing'>('waiting'));
  readonly pictureUrl = this.scope.own(new ValueHolder<string | null>(null));
  readonly entered = this.scope.own(new ValueHolder(false));

  constructor(
    private readonly catalogue: Pick<MaterialCatalogStore, 'ready'>,
    private readonly movies: Pick<
      MaterialStore,
      'startDownloadWithDefaultMode' | 'releaseMaterialSubscriptions'
    >,
    private readonly entryId: number,
  ) {
    // The store knows its subscribers by owner, so this must be the same object that `start`
    // passes to it.
    this.scope.own(() => movies.releaseMaterialSubscriptions(this));
  }

  async start(): Promise<void> {
    // Set before the first wait, so the 300 ms include the time the catalogue takes.
    this.scope.after(PATIENCE_MS, () => this.miss());
    const catalogue = await this.catalogue.ready(this.scope.signal).catch(() => null);
    const entry = catalogue?.materials.find(({ id }) => id === this.entryId);
    // An unknown id or an unusable entry shows the replacement at once, without waiting for the
    // timer.
    if (!entry || !isMaterialEntryShowable(entry)) return this.miss();
    if (entry.kind === 1) {
      // The state stays as it is until the picture's `onLoad` calls `contentReady`. If that takes
      // too long, the timer brings the replacement.
      this.pictureUrl.value = entry.url;
      return;
    }
    const load = this.movies.startDownloadWithDefaultMode(this, entry.url);
    // The store may answer with a movie or a promise. Both are awaited alike, and a failure
    // becomes null.
    const movie = await Promise.resolve(load).catch(() => null);
    this.player.updateAnimationSource(movie);
    if (movie) this.contentReady();
    else this.miss();
  }

  contentReady(): void {
    // A repeated call must not send a running movie back to its start.
    if (this.state.peek() === 'shown') return;
    this.state.value = 'shown';
    if (this.entered.peek()) this.player.resetControllerToZero();
  }

  release(): void {
    this.scope.release();
  }

  private miss(): void {
    // Only `waiting` can become `missing`, so a timer that fires late does not undo `shown`. The
    // way from `missing` to `shown` stays open for content that arrives after the timer.
    if (this.state.peek() === 'waiting') this.state.value = 'missing';
  }
}
