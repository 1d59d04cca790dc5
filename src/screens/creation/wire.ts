import { textTable } from '#core/text_table.ts';

export const pictureWire = textTable({
  presetsPath: 'user/picture/presets',
  ownPath: 'user/picture/own',
  addPath: 'user/picture/add',
  deletePath: 'user/picture/delete',
  usePath: 'user/picture/use',
  id: 'id',
  url: 'url',
});
