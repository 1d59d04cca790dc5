import { textTable } from '#core/text_table.ts';

export const seriesViewWire = textTable({
  listPath: 'series/all',
  detailPath: 'series/detail',
  clipPath: 'series/clip',
  buyPath: 'series/buy',
  likePath: 'series/clip/like',
  roomPath: 'series/room',
  seriesId: 'seriesId',
  /** Missing when the whole series is bought. */
  clipId: 'clipId',
  liked: 'liked',
  rooms: 'rooms',
  roomId: 'roomId',
});
