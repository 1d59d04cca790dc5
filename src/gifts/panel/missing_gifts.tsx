import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { MissingRecord } from '#ui_kit/feedback/missing_record.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';

/** Stands in for the gifts until their catalogue is loaded. */
export function MissingGifts() {
  return <MissingRecord record={useHolder(MaterialCatalogStore)} />;
}
