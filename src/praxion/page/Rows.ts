/** Counts the columns of tables whose cells are visited one after the other. */
export class Rows {
    private table?: Element | null;
    private row?: Element;
    /** Where the cell before began and ended. */
    private start = 0;
    private end = 0;
    /** For each column, the first row that no cell from further up reaches into. */
    private freeFrom: number[] = [];

    /** Whether a cell from further up reaches into `row`. */
    isReached(row: HTMLTableRowElement): boolean {
        return row.closest("table") === this.table && this.freeFrom.some((first) => first > row.rowIndex);
    }

    /** How far `cell` begins from where the one before it began, or its row. */
    columnsUpTo(cell: HTMLTableCellElement): number {
        const row = cell.parentElement as HTMLTableRowElement;
        const table = cell.closest("table");
        if (table !== this.table) this.freeFrom = [];
        if (row !== this.row) this.start = this.end = 0;
        [this.table, this.row] = [table, row];
        while (this.freeFrom[this.end] > row.rowIndex) this.end++;
        const columns = this.end - this.start;
        this.start = this.end;
        this.end += cell.colSpan;
        for (let column = this.start; column < this.end; column++) this.freeFrom[column] = row.rowIndex + cell.rowSpan;
        return columns;
    }
}
