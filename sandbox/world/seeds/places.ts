/*
 * Pairs place names with the photos and videos that suit them, as plain constant data. A picture
 * may belong to several places, as `river_karst` does.
 */
import type { PhotoName, VideoName } from '../media_library.ts';

export interface Place {
  readonly name: string;
  /**
   * The tuple requires at least two photos, so `photos[0]` and `photos[1]` exist for every place;
   * 雪国 has just these two.
   */
  readonly photos: readonly [cover: PhotoName, pressed: PhotoName, ...PhotoName[]];
  /**
   * Can be empty, as for 餐桌 and 花下, so code that picks a video needs another choice.
   */
  readonly videos: readonly VideoName[];
}

/** The places of posts, by their pictures. */
export const places: readonly Place[] = [
  { name: '海边', photos: ['sea_sunset', 'lighthouse', 'palm_beach'], videos: ['sea_waves'] },
  {
    name: '老街',
    photos: ['lantern_alley', 'moon_bridge', 'pagoda_dusk'],
    videos: ['lanterns', 'rain_neon'],
  },
  { name: '山里', photos: ['tent_stars', 'tea_hills', 'river_karst', 'snow_peak'], videos: ['campfire'] },
  {
    name: '夜城',
    photos: ['city_night', 'ferris_wheel', 'rain_street'],
    videos: ['night_drive', 'rain_neon', 'fireworks'],
  },
  { name: '水边', photos: ['lake_dusk', 'lotus', 'river_karst', 'moon_bridge'], videos: ['koi'] },
  { name: '雪国', photos: ['snow_cabin', 'snow_peak'], videos: ['snow_night', 'snow_cabin'] },
  { name: '餐桌', photos: ['hotpot', 'dumplings', 'noodles', 'coffee', 'oranges'], videos: [] },
  { name: '花下', photos: ['blossom', 'ginkgo', 'lotus', 'tea_hills'], videos: [] },
];
