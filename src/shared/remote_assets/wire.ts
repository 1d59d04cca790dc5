/*
 * Names the request path and the answer's field from which `RemoteAssetStore` gets its base
 * address.
 */
import { textTable } from '#core/text_table.ts';

export const assetRequests = textTable({
  basePath: 'configs/asset_address',
  baseUrl: 'assets',
});
