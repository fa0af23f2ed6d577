/*
 * Renders the controls for the options of an image request. Only the sections that the request's
 * offer contains are shown. The selection lives in the state passed by the caller: a press
 * computes a new selection, by copying it or with a helper of the client package, and hands it to
 * `setSelection`, while logos go through `chooseLogo` and `uploadLogo`. If the offer has a grid,
 * its cells replace the separate quality and engine sections, and `grid.quantities` decides
 * whether a cell is switched on and off or gets its own number of images.
 */
import {
  chooseImageQuantity,
  formatImageUsd,
  hasImagePick,
  type ImageGrid,
  type imageOptionNames,
  imagePickLimit,
  imageUnitUsd,
  maxImageVersionsFor,
  toggleImageFormat,
  toggleImagePick,
} from '@wemblix/client/creative';
import {
  IMAGE_REQUEST_MAX_VERSIONS,
  type ImagePick,
  type ImageRequest,
} from '@wemblix/schema/creative';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { MenuPickerMenu } from '../ui/menuPicker';
import { Choice, Section, useImageCardStyles } from './imageRequestParts';
import type { ImageRequestState } from './imageRequestState';

interface ImageOptionsProps {
  request: ImageRequest;
  state: ImageRequestState;
  names: ReturnType<typeof imageOptionNames>;
}

/**
 * Counts from 1 up to the maximum, in ascending order. `QuantityOption` relies on this order:
 * cutting the array after `limit` entries leaves exactly the numbers 1 to `limit`.
 */
const COUNTS = Array.from({ length: IMAGE_REQUEST_MAX_VERSIONS }, (_, index) => index + 1);

export function ImageOptions(props: ImageOptionsProps) {
  const { request, state, names } = props;
  const { t } = useI18n();
  const styles = useImageCardStyles();
  // Labels show the price of an option in combination with the rest of the selection. Selecting
  // another engine therefore updates the prices of the qualities, and the other way round.
  const priced = usePriced(request);
  const { selection, setSelection, isLocked } = state;
  // The offer is optional, and without it no section appears. With `grid.quantities`, the common
  // number of versions is hidden because each cell has its own number, and the quality heading
  // moves above the formats.
  const { design, formats, versions, grid, qualities, engines } = request.offer ?? {};
  // An upload blocks these options as well, not just a locked request.
  const disabled = isLocked || state.isUploading;
  return (
    <>
      <BrandLogoOptions {...props} />
      {design && (
        <Section caption={t('Design')}>
          {(['new', 'open'] as const).map((choice) => (
            <Choice
              key={choice}
              label={t(choice === 'new' ? 'New design' : 'Version of the open design')}
              selected={selection.design === choice}
              disabled={disabled}
              onPress={() => setSelection({ ...selection, design: choice })}
            />
          ))}
        </Section>
      )}
      {grid?.quantities && (
        <Text role="heading" style={styles.strong}>
          {t('Quality')}
        </Text>
      )}
      {formats && (
        <Section caption={t('Formats')}>
          {formats.map((format) => (
            <Choice
              key={format}
              label={names.format(format)}
              selected={selection.formats.includes(format)}
              disabled={disabled}
              onPress={() => setSelection(toggleImageFormat(request, selection, format))}
            />
          ))}
        </Section>
      )}
      {versions && !grid?.quantities && (
        <Section caption={t('Versions of each')}>
          <View style={styles.row}>
            {COUNTS.map((count) => (
              <Choice
                key={count}
                label={String(count)}
                fill={false}
                icon={undefined}
                selected={selection.versions === count}
                disabled={isLocked || count > maxImageVersionsFor(selection)}
                onPress={() => setSelection({ ...selection, versions: count })}
                style={optionStyles.count}
              />
            ))}
          </View>
        </Section>
      )}
      {grid && <GridOptions {...props} grid={grid} />}
      {qualities && !grid && (
        <Section caption={t('Quality')}>
          {qualities.map((quality) => (
            <Choice
              key={quality}
              label={priced(names.quality(quality), {
                engine: selection.engine,
                quality,
              })}
              selected={selection.quality === quality}
              disabled={disabled}
              onPress={() => setSelection({ ...selection, quality })}
            />
          ))}
        </Section>
      )}
      {engines && !grid && (
        <Section caption={t('Appearance')}>
          {engines.map((engine) => (
            <Choice
              key={engine}
              label={priced(names.engine(engine), {
                engine,
                quality: selection.quality,
              })}
              selected={selection.engine === engine}
              disabled={disabled}
              onPress={() => setSelection({ ...selection, engine })}
            />
          ))}
        </Section>
      )}
    </>
  );
}

/** Appends the price per image to the label of an option. */
function usePriced(request: ImageRequest) {
  const { t } = useI18n();
  // The price depends on engine and quality together, so callers pass both even if their option
  // changes only one. A price of 0 leaves the name without an addition instead of promising a free
  // image.
  return (name: string, maker: Parameters<typeof imageUnitUsd>[1]): string => {
    const price = imageUnitUsd(request, maker);
    return price > 0 ? `${name} · ${t('Up to {cost}', { cost: formatImageUsd(price) })}` : name;
  };
}

function BrandLogoOptions({ request, state }: ImageOptionsProps) {
  const { t } = useI18n();
  const { brandLogos } = request.offer ?? {};
  // Has to stay below the hook call, because hooks must run in the same order in each render.
  if (!brandLogos) return null;
  // The uploaded logo is not part of the offer. It is kept in the state and listed after the
  // offered logos, so it can be selected like them.
  const { uploadedLogo, isUploading, chooseLogo } = state;
  const { brandLogo } = state.selection;
  const disabled = state.isLocked || isUploading;
  // Undefined both if the user declined a logo and if nothing has been decided yet. In the second
  // case "No logo" isn't marked either, which shows that the question is still open.
  const chosenId = brandLogo?.mode === 'asset' ? brandLogo.artifactId : undefined;
  return (
    <Section caption={t('Use your brand logo?')}>
      <Choice
        label={t('No logo')}
        selected={brandLogo?.mode === 'omit'}
        disabled={disabled}
        onPress={() => chooseLogo({ mode: 'omit' })}
      />
      {[...brandLogos.assets, ...(uploadedLogo ? [uploadedLogo] : [])].map(
        ({ artifactId, name }) => (
          <Choice
            key={artifactId}
            label={name}
            selected={chosenId === artifactId}
            disabled={disabled}
            onPress={() => chooseLogo({ mode: 'asset', artifactId })}
          />
        ),
      )}
      <Choice
        label={t('Upload PNG logo')}
        icon={{ android: 'cloud-upload-outline' }}
        selected={false}
        disabled={disabled}
        busy={isUploading}
        onPress={() => state.uploadLogo(brandLogos.uploadTo)}
      />
    </Section>
  );
}

type GridOptionsProps = ImageOptionsProps & { grid: ImageGrid };
/**
 * Identifies one place in the grid. A pick belongs to a cell if both engine and quality are equal.
 */
type Cell = Pick<ImagePick, 'engine' | 'quality'>;

/** Selects combinations of engine and quality, each for one image or for a given number. */
function GridOptions({ grid, ...props }: GridOptionsProps) {
  const { request, names } = props;
  // Both candidates are defined at module level, so the component type stays the same between
  // renders and the options aren't remounted. With `pricedOnly`, combinations whose price is 0 are
  // left out below.
  const Option = grid.quantities ? QuantityOption : PickOption;
  return grid.engines.map((engine) => (
    <Section key={engine} caption={names.engine(engine)}>
      {grid.qualities
        .filter((quality) => !grid.pricedOnly || imageUnitUsd(request, { engine, quality }) > 0)
        .map((quality) => (
          <Option key={quality} {...props} grid={grid} cell={{ engine, quality }} />
        ))}
    </Section>
  ));
}

function PickOption({ request, state, names, cell }: GridOptionsProps & { cell: Cell }) {
  const priced = usePriced(request);
  const { selection, setSelection, isLocked } = state;
  const isChosen = hasImagePick(selection, cell);
  // The result of a press is computed in advance to find out whether the press would have an
  // effect. Getting the same object back means that the cell can't be added, so it is disabled.
  // The comparison is by identity: a helper that returned an equal copy would leave the option
  // enabled without effect. A chosen cell stays enabled so that it can be removed.
  const toggled = toggleImagePick(request, selection, cell);
  return (
    <Choice
      label={priced(names.quality(cell.quality), cell)}
      selected={isChosen}
      disabled={isLocked || (!isChosen && toggled === selection)}
      onPress={() => setSelection(toggled)}
    />
  );
}

function QuantityOption({ request, state, names, cell }: GridOptionsProps & { cell: Cell }) {
  const styles = useImageCardStyles();
  const priced = usePriced(request);
  const { selection, setSelection, isLocked } = state;
  const name = names.quality(cell.quality);
  // A cell without a pick counts as 0 images, so the selection doesn't need an entry for each cell
  // of the grid.
  const pick = selection.picks?.find(
    ({ engine, quality }) => engine === cell.engine && quality === cell.quality,
  );
  const count = pick?.versions ?? 0;
  // Highest number this cell may have. With a limit of 3, the menu offers 0, 1, 2 and 3; a limit
  // above the length of `COUNTS` adds nothing further.
  const limit = imagePickLimit(selection, cell);
  // A cell at 0 with a limit of 0 has nothing to choose. A cell that already has images stays
  // enabled even at a limit of 0, as the menu still contains 0 to clear it. Menu keys are strings,
  // so the chosen one is converted back to a number.
  const disabled = isLocked || (count === 0 && limit === 0);
  const label = `${names.engine(cell.engine)} · ${name}`;
  return (
    <MenuPickerMenu
      label={label}
      value={String(count)}
      choices={[0, ...COUNTS.slice(0, limit)].map((choice) => ({
        key: String(choice),
        label: String(choice),
      }))}
      disabled={disabled}
      onChange={(key) => setSelection(chooseImageQuantity(selection, cell, Number(key)))}
    >
      <View
        accessible
        role="button"
        accessibilityLabel={label}
        aria-valuetext={String(count)}
        aria-disabled={disabled}
        tabIndex={disabled ? -1 : 0}
        style={[optionStyles.quantity, disabled && optionStyles.disabled]}
      >
        <Text style={[styles.text, optionStyles.quality]}>{priced(name, cell)}</Text>
        <Text style={styles.strong}>{`${count} ▾`}</Text>
      </View>
    </MenuPickerMenu>
  );
}

const optionStyles = StyleSheet.create({
  count: { minWidth: 48 },
  quantity: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 8 },
  quality: { flex: 1 },
  disabled: { opacity: 0.45 },
});
