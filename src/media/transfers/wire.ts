import { textTable } from '#core/text_table.ts';

export const transferRequests = textTable({
  createPath: 'clips/create',
  clipsPath: 'series/clips',
  /** Clips that are made and not yet to be seen in their series. */
  waitingPath: 'clips/waiting',
  seriesId: 'seriesId',
  videoKey: 'videoKey',
  seconds: 'seconds',
  coverUrl: 'coverUrl',
  title: 'title',
  clips: 'clips',
});

/** Of the file that keeps a transfer until its clip is made. */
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
