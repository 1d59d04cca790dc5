import type { Transition } from './transitions.ts';

/** Pages fill the stack's area, sheets stand at its bottom, dialogs in its middle. */
export type LayerKind = 'page' | 'sheet' | 'dialog';

export interface LayerOptions {
  /** The colour that a sheet or dialog puts over the page below. */
  readonly barrier?: string;
  /** Whether a tap outside closes the layer and a sheet can be pulled down. Defaults to true. */
  readonly closesByTouch?: boolean;
  /** Whether Back closes the layer. Defaults to true. */
  readonly closesByBack?: boolean;
  /** The layer opens by itself, not after a tap. See `useUnasked`. */
  readonly unasked?: boolean;
  /**
   * Stays open when the view below has ended, and so does all that was opened over it: the person is busy with something
   * else, such as a purchase.
   */
  readonly outlasts?: boolean;
  readonly transition?: Transition;
  /** The background of a page, visible until its content has loaded. */
  readonly background?: string;
  /** The accessible name of a sheet or dialog. */
  readonly label?: string;
  /** The page's path, by which `Navigation` recognises it. */
  readonly location?: string;
  /** A page does not open over one of the same identity. */
  readonly identity?: string;
}

/** Sheets and dialogs need an accessible name. */
export type ModalOptions = LayerOptions & { readonly label: string };

export interface BackOptions {
  /** Escape runs the handler too. For a view that lies over the layer, like a sheet. */
  readonly byEscape?: boolean;
}

/** Hears when a page opens, is covered and uncovered, and closes. */
export interface RouteListener {
  /** The page has opened. A later listener is called at once. */
  pushed?(): void;
  /** Another page has opened over it. */
  covered?(): void;
  uncovered?(): void;
  popped?(): void;
}
