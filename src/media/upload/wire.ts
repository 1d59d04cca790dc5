import { textTable } from '#core/text_table.ts';

/** Purposes of an upload, as the storage reports them to the service. */
export const uploadModules = textTable({
  clipCover: 'videoSnapshot',
  clipVideo: 'clipsVideo',
  collectionCover: 'clipsThumb',
  userPicture: 'userPic',
});

export const uploadWire = textTable({
  credentialsPath: 'uploads/credentials',
  ticketPath: 'uploads/ticket',
  kind: 'kind',
  module: 'module',
  extension: 'extension',

  accessKeyId: 'accessKeyId',
  accessKeySecret: 'accessKeySecret',
  expiration: 'expiration',
  securityToken: 'securityToken',

  vendor: 'vendor',
  region: 'region',
  endpoint: 'endpoint',
  bucket: 'bucket',
  directory: 'directory',
  objectName: 'objectName',
  callbackUrl: 'callbackUrl',
  callbackTag: 'callbackTag',
  publicBaseUrl: 'publicBaseUrl',

  /** In the service's answer to the storage's callback. */
  objectKey: 'objectKey',
  url: 'url',
});
