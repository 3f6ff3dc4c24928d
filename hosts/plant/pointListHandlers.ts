/*
 * Creates, renames, fills and deletes lists of points by changing the simulated plant's data in
 * place. A list lives in three places: as an asset among the plant's lists, as a row for the list
 * table, and as a tag in the assets of its member points. The handlers keep these in step, and
 * assets and rows must stay in the same order because a deletion removes both by one index.
 */
import { of } from 'rxjs';
import type { Handler } from '#services/wendrel/App.ts';
import { Assets } from '#services/wendrel/Assets.ts';
import { type Point, Points } from '#services/wendrel/Points.ts';
import { ProtoUtils } from '#services/wendrel/ProtoUtils.ts';
import {
  DeletePointListRequest,
  PointListDeleted,
  PointListRenamed,
  PointListUpdate,
  RenamePointListRequest,
  UpdatePointListRequest,
} from '#services/wire/generated/EquipmentServices.js';
import type { Asset } from '#services/wire/generated/PointData.js';

const lists = Assets.lists.children;
/**
 * Counts up and isn't lowered by a deletion, so a tag made here isn't given out twice. With 3
 * lists at the start, the first new one is $LIST04.
 */
let lastList = lists.length;

/** The lists as the rows of a table. */
export const listRows: Point[] = lists.map(toRow);

function toRow({ name, description }: Asset): Point {
  return { name, desc: description, assets: [], type: 'list' };
}

function describe(list: Asset, description: string): void {
  list.description = description;
  const row = listRows.find(({ name }) => name === list.name);
  if (row) row.desc = description;
}

function listOf(tag: string): Asset {
  const list = lists.find(({ name }) => name === tag);
  if (!list) throw new Error(`There is no list ${tag}`);
  return list;
}

function createList(): Asset {
  const list = { name: `$LIST${String(++lastList).padStart(2, '0')}`, description: '', children: [] };
  lists.push(list);
  listRows.push(toRow(list));
  return list;
}

function setMembers(tag: string, members: readonly string[]): void {
  for (const point of Points) {
    // Taking the tag off first keeps it from appearing twice, and drops points that are no longer
    // members.
    point.assets = point.assets.filter((asset) => asset !== tag);
    if (members.includes(point.name)) point.assets.push(tag);
  }
}

/** The operators' lists of points. They are kept in the simulated plant itself, which then shows them like any asset. */
export const pointListHandlers: Record<string, Handler> = {
  UpdatePointList(payload) {
    const { tag, description, points } = UpdatePointListRequest.decode(payload.value);
    const list = tag ? listOf(tag) : createList();
    // An empty description leaves the present one; RenamePointList does write an empty one.
    if (description) describe(list, description);
    setMembers(list.name, points);
    return of(ProtoUtils.buildAnyMessage(PointListUpdate, 'kyv.PointListUpdate', { tagUpdate: list.name }));
  },

  RenamePointList(payload) {
    const { tag, description } = RenamePointListRequest.decode(payload.value);
    describe(listOf(tag), description);
    return of(ProtoUtils.buildAnyMessage(PointListRenamed, 'kyv.PointListRenamed', { tag }));
  },

  DeletePointList(payload) {
    const { tag } = DeletePointListRequest.decode(payload.value);
    // An unknown tag isn't an error here, unlike in a rename: the reply says destroyed: false.
    const index = lists.findIndex(({ name }) => name === tag);
    if (index >= 0) {
      lists.splice(index, 1);
      listRows.splice(index, 1);
    }
    setMembers(tag, []);
    return of(
      ProtoUtils.buildAnyMessage(PointListDeleted, 'kyv.PointListDeleted', { destroyed: index >= 0 }),
    );
  },
};
