import { textTable } from '#core/text_table.ts';

export const transferRequests = textTable({
  createPath: 'clips/create',
  clipsPath: 'series/clips',
  /** Clips that are created but do not show in their series yet. */
  waitingPath: 'clips/waiting',
  seriesId: 'seriesId',
  videoKey: 'videoKey',
  seconds: 'seconds',
  coverUrl: 'coverUrl',
  title: 'title',
  clips: 'clips',
});

/** Keys of the file that stores a transfer until its clip is created. */
export const taskWire = textTable({
  id: 'id',
  ownerId: 'ownerId',
  makerId: 'makerId',
  videoName: 'videoName',
  seconds: 'seconds',
  coverName: 'coverName',
  note: 'note',
  videoTicket: 'videoTicket',
  coverTicket: 'coverTicket',
  videoKey: 'videoKey',
  coverUrl: 'coverUrl',
  createAsked: 'createAsked',
});
