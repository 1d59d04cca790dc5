import { textTable } from '#core/text_table.ts';

/** Stands for a clip when the whole series is bought. */
export const WHOLE_SERIES = 0;

export const seriesViewWire = textTable({
  listPath: 'series/all',
  detailPath: 'series/detail',
  clipPath: 'series/clip',
  buyPath: 'series/buy',
  likePath: 'series/clip/like',
  roomPath: 'series/room',
  seriesId: 'seriesId',
  clipId: 'clipId',
  liked: 'liked',
  rooms: 'rooms',
  roomId: 'roomId',
});
