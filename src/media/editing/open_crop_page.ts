import { RouteName } from '#data/route_name.ts';
import type { Navigation } from '#shared/navigation/navigation.ts';

export interface CropRequest {
  readonly file: File;
  /** Width divided by height of the chosen part. */
  readonly ratio: number;
  readonly title?: string;
}

/** Opens a page where the person crops a picture; resolves to nothing when they go back. */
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
