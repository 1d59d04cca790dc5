import { textTable } from '#core/text_table.ts';

export const pictureWire = textTable({
  presetsPath: 'user/picture/presets',
  ownPath: 'user/picture/own',
  addPath: 'user/picture/add',
  deletePath: 'user/picture/delete',
  usePath: 'user/picture/use',
  id: 'id',
  /** The list that a picture is from. */
  list: 'list',
  ownList: 'own',
  presetList: 'preset',
  url: 'url',
  /** Review status of an own picture: 0 while in review, 4 when refused. */
  status: 'status',
});

/** Requests and fields of the series that people create. */
export const seriesWire = textTable({
  ownPath: 'series/own',
  createAllowedPath: 'series/create_allowed',
  createPath: 'series/create',
  updatePath: 'series/update',
  orderPath: 'series/clips/order',
  deleteClipPath: 'series/clips/delete',
  renameClipPath: 'series/clips/rename',
  allowed: 'allowed',
  seriesId: 'seriesId',
  clipId: 'clipId',
  places: 'places',
  coverUrl: 'coverUrl',
  title: 'title',
  description: 'description',
  wholePrice: 'wholePrice',
  clipPrice: 'clipPrice',
  freeClips: 'freeClips',
});
