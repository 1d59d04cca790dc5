import { RouteName } from '#data/route_name.ts';
import type { Navigation } from '#ui_kit/layers/navigation.ts';

export interface CropRequest {
  readonly file: File;
  /** Width to height of what is chosen. */
  readonly ratio: number;
  readonly title?: string;
}

/** Lets the person choose a part of a picture, on a page of its own; nothing when they go back. */
export function openCropPage(
  navigation: Pick<Navigation, 'push'>,
  { file, ratio, title }: CropRequest,
): Promise<File | undefined> {
  return navigation.push(RouteName.imageCrop, {
    file,
    ratio,
    title,
  });
}
