/*
 * Stacks its children as rows in one rounded box, below a heading if a title is given.
 */
import { type ComponentChildren, Fragment, toChildArray } from 'preact';
import { HairlineDivider } from '#ui_kit/controls/buttons.tsx';
import { Box, Column } from '#ui_kit/frame/layout.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { Text } from '#ui_kit/text/text.tsx';

/** A group of setting rows, separated by thin lines. */
export function SettingGroup({ title, children }: { title?: string; children: ComponentChildren }) {
  // toChildArray drops null, undefined and booleans, so a row left out by a condition leaves no
  // divider behind. Dividers go before each row but the first: three rows get two.
  return (
    <Column margin={[0, 0, 20, 0]}>
      {title && (
        <Text as="h2" size="body" color={colors.faintText} style={{ padding: '8px 20px' }}>
          {title}
        </Text>
      )}
      <Column radius={14} background={colors.bar} clip>
        {toChildArray(children).map((row, at) => (
          <Fragment key={at}>
            {at > 0 && (
              <Box margin={[0, 0, 0, 20]}>
                <HairlineDivider />
              </Box>
            )}
            {row}
          </Fragment>
        ))}
      </Column>
    </Column>
  );
}
